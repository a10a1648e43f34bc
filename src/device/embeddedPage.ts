import { mapValues } from 'es-toolkit'
import { InAppBrowser, ToolBarType } from '@capgo/inappbrowser'
import { onPhone } from './platform'

interface Listener {
  /** Only a page of this origin is heard and told anything. Without one, none is. */
  origin?: string
  message?(message: unknown): void
  /** After each page that has loaded. */
  loaded?(): void
  /** The phone's back key has closed the page, which had no history left. */
  closed(): void
  /** Runs in the page each time that it has loaded. In a browser, only in one of the app's own documents. */
  script?: string
}

export interface EmbeddedPage {
  /** A phone's view runs the script; a frame, which can't be made to, gets the message. */
  send(script: string, message: unknown): void
  remove(): void
}

type Driver = (place: HTMLElement, address: string, listener: Listener) => EmbeddedPage

const inBrowser: Driver = (place, address, { origin, message, loaded, script: onLoad }) => {
  const frame = Object.assign(document.createElement('iframe'), { src: address, title: '网页' })
  const listen = (event: MessageEvent) => {
    if (event.source === frame.contentWindow && event.origin === origin) message?.(event.data)
  }
  addEventListener('message', listen)
  frame.addEventListener('load', () => {
    const page = frame.contentDocument
    if (onLoad) page?.head.append(Object.assign(page.createElement('script'), { text: onLoad }))
    loaded?.()
  })
  place.append(frame)
  return {
    send: (_, data) => origin && frame.contentWindow?.postMessage(data, origin),
    remove() {
      removeEventListener('message', listen)
      frame.remove()
    },
  }
}

/** A view of the phone's own lies over the place, and follows it when the keyboard comes up. */
const nativeView: Driver = (place, address, { origin, message, loaded, closed, script: onLoad }) => {
  function rectangle() {
    const { x, y, width, height } = place.getBoundingClientRect()
    return mapValues({ x, y, width, height }, Math.round) // Android ignores fractions
  }
  let current = address
  const isTrusted = () => Boolean(origin) && current.startsWith(`${origin}/`)
  const opened = InAppBrowser.openWebView({
    url: address,
    toolbarType: ToolBarType.BLANK,
    activeNativeNavigationForWebview: true,
    ...rectangle(),
  })
  const listeners = [
    InAppBrowser.addListener('urlChangeEvent', ({ url }) => (current = url)),
    InAppBrowser.addListener('browserPageLoaded', () => loaded?.()),
    // The view carries only records, so a list comes under `data`.
    InAppBrowser.addListener(
      'messageFromWebview',
      ({ detail }) => isTrusted() && message?.(detail?.data ?? detail),
    ),
    InAppBrowser.addListener('closeEvent', closed),
    InAppBrowser.addListener(
      'browserPageLoaded',
      () => onLoad && InAppBrowser.executeScript({ code: onLoad }),
    ),
  ]
  const resizing = new ResizeObserver(() => opened.then(() => InAppBrowser.updateDimensions(rectangle())))
  resizing.observe(place)
  return {
    send(script) {
      // The view may have moved on by the time the script arrives.
      const code = `if (location.origin === ${JSON.stringify(origin)}) ${script}`
      if (isTrusted()) InAppBrowser.executeScript({ code }).catch(() => {})
    },
    async remove() {
      resizing.disconnect()
      for (const listener of listeners) await (await listener).remove()
      await opened
      await InAppBrowser.close().catch(() => {}) // closed already
    },
  }
}

/** Lays a web page over a place of the app's own page. */
export const embedPage = onPhone ? nativeView : inBrowser
