import { InAppBrowser, ToolBarType } from '@capgo/inappbrowser'
import { onPhone } from './platform'

interface Events {
  /** The page says something to the app. */
  message(message: any): void
  /** The phone's back key has closed the page. */
  closed(): void
}

/** Answers with what removes the page. */
type Driver = (place: HTMLElement, address: string, events: Events) => () => void

const inBrowser: Driver = (place, address, { message }) => {
  const frame = Object.assign(document.createElement('iframe'), { src: address })
  const listen = ({ source, origin, data }: MessageEvent) => {
    if (source === frame.contentWindow && origin === new URL(frame.src).origin) message(data)
  }
  addEventListener('message', listen)
  place.append(frame)
  return () => {
    removeEventListener('message', listen)
    frame.remove()
  }
}

/** A view of the phone's own lies over the place, and follows it when the keyboard comes up. */
const nativeView: Driver = (place, address, { message, closed }) => {
  const rectangle = () => {
    const { x, y, width, height } = place.getBoundingClientRect()
    return { x, y, width, height }
  }
  const opened = InAppBrowser.openWebView({ url: address, toolbarType: ToolBarType.BLANK, ...rectangle() })
  const listeners = [
    InAppBrowser.addListener('messageFromWebview', ({ detail }) => message(detail)),
    InAppBrowser.addListener('closeEvent', closed),
  ]
  const resizing = new ResizeObserver(() => opened.then(() => InAppBrowser.updateDimensions(rectangle())))
  resizing.observe(place)
  return async () => {
    resizing.disconnect()
    for (const listener of listeners) await (await listener).remove()
    await opened
    await InAppBrowser.close().catch(() => {}) // closed already
  }
}

/** Lays a web page over a place of the app's own page. */
export const embedPage = onPhone ? nativeView : inBrowser
