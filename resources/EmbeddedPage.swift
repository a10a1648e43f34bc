import Capacitor
import WebKit

/// The app's screen, with this plugin beside those that are installed.
class AppViewController: CAPBridgeViewController {
    override func capacitorDidLoad() {
        bridge?.registerPluginInstance(EmbeddedPage())
    }
}

/// Lays a web page over a place of the app's own page, as the app's InAppBrowser does on Android, with the same calls.
@objc(EmbeddedPage)
public class EmbeddedPage: CAPPlugin, CAPBridgedPlugin, WKNavigationDelegate, WKUIDelegate, WKScriptMessageHandler {
    public let identifier = "EmbeddedPage"
    public let jsName = "EmbeddedPage"
    public let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "openWebView", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "updateDimensions", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "executeScript", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "close", returnType: CAPPluginReturnPromise)
    ]

    private var page: WKWebView?
    private var addresses: NSKeyValueObservation?

    private func place(_ call: CAPPluginCall) -> CGRect {
        CGRect(
            x: call.getDouble("x", 0),
            y: call.getDouble("y", 0),
            width: call.getDouble("width", 0),
            height: call.getDouble("height", 0)
        )
    }

    @objc func openWebView(_ call: CAPPluginCall) {
        DispatchQueue.main.async {
            guard let url = URL(string: call.getString("url", "")), let app = self.bridge?.webView else {
                call.reject("Invalid URL")
                return
            }
            self.remove()
            let settings = WKWebViewConfiguration()
            settings.allowsInlineMediaPlayback = true
            settings.userContentController.add(self, name: "app")
            settings.userContentController.addUserScript(WKUserScript(
                source: "window.mobileApp = { postMessage: message => webkit.messageHandlers.app.postMessage(message) }",
                injectionTime: .atDocumentStart,
                forMainFrameOnly: true
            ))
            if url.isFileURL {
                settings.preferences.setValue(true, forKey: "allowFileAccessFromFileURLs")
                settings.setValue(true, forKey: "allowUniversalAccessFromFileURLs")
            }
            let page = WKWebView(frame: self.place(call), configuration: settings)
            page.navigationDelegate = self
            page.uiDelegate = self
            page.allowsBackForwardNavigationGestures = true
            self.addresses = page.observe(\.url) { [weak self] page, _ in
                self?.notifyListeners("urlChangeEvent", data: ["url": page.url?.absoluteString ?? ""])
            }
            if url.isFileURL {
                // It may read the package that it lies in: its folder, and those beside it.
                let folder = URL(fileURLWithPath: url.path).deletingLastPathComponent()
                page.loadFileURL(url, allowingReadAccessTo: folder.deletingLastPathComponent())
            } else {
                page.load(URLRequest(url: url))
            }
            app.addSubview(page)
            self.page = page
            call.resolve()
        }
    }

    @objc func updateDimensions(_ call: CAPPluginCall) {
        DispatchQueue.main.async {
            self.page?.frame = self.place(call)
            call.resolve()
        }
    }

    @objc func executeScript(_ call: CAPPluginCall) {
        DispatchQueue.main.async {
            self.page?.evaluateJavaScript(call.getString("code", ""), completionHandler: nil)
            call.resolve()
        }
    }

    @objc func close(_ call: CAPPluginCall) {
        DispatchQueue.main.async {
            self.remove()
            call.resolve()
        }
    }

    private func remove() {
        addresses = nil
        page?.configuration.userContentController.removeScriptMessageHandler(forName: "app")
        page?.removeFromSuperview()
        page = nil
    }

    public func webView(_ webView: WKWebView, didFinish navigation: WKNavigation!) {
        notifyListeners("browserPageLoaded", data: [:])
    }

    /// Links that ask for a window of their own open in this one.
    public func webView(
        _ webView: WKWebView,
        createWebViewWith configuration: WKWebViewConfiguration,
        for navigationAction: WKNavigationAction,
        windowFeatures: WKWindowFeatures
    ) -> WKWebView? {
        webView.load(navigationAction.request)
        return nil
    }

    public func userContentController(_ controller: WKUserContentController, didReceive message: WKScriptMessage) {
        guard message.frameInfo.isMainFrame, let body = message.body as? [String: Any] else { return }
        notifyListeners("messageFromWebview", data: body)
    }
}
