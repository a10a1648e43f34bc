import { InAppBrowser, ToolBarType } from '@capgo/inappbrowser'
import { onPhone } from './platform'

/** Shows a web page, hears what it says to the app, and answers with what removes it. */
type Driver = (place: HTMLElement, address: string, hear: (message: any) => void) => () => void

const inBrowser: Driver = (place, address, hear) => {
  const frame = Object.assign(document.createElement('iframe'), { src: address })
  const listen = ({ source, origin, data }: MessageEvent) => {
    if (source === frame.contentWindow && origin === new URL(frame.src).origin) hear(data)
  }
  addEventListener('message', listen)
  place.append(frame)
  return () => {
    removeEventListener('message', listen)
    frame.remove()
  }
}

/** A view of the phone's own lies over the place, and follows it when the keyboard comes up. */
const nativeView: Driver = (place, address, hear) => {
  const rectangle = () => {
    const { x, y, width, height } = place.getBoundingClientRect()
    return { x, y, width, height }
  }
  const opened = InAppBrowser.openWebView({ url: address, toolbarType: ToolBarType.BLANK, ...rectangle() })
  const heard = InAppBrowser.addListener('messageFromWebview', ({ detail }) => hear(detail))
  const resizing = new ResizeObserver(() => opened.then(() => InAppBrowser.updateDimensions(rectangle())))
  resizing.observe(place)
  return () => {
    resizing.disconnect()
    void heard.then(listener => listener.remove())
    void opened.then(() => InAppBrowser.close())
  }
}

/** Lays a web page over a place of the app's own page. */
export const embedPage = onPhone ? nativeView : inBrowser
