import { mapValues } from 'es-toolkit'
import { watch } from 'vue'
import { registerPlugin } from '@capacitor/core'
import { StatusBar } from '@capacitor/status-bar'
import { InAppBrowser, ToolBarType } from '@capgo/inappbrowser'
import { isAsking } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { onPhone, platform } from './platform'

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

/** An iPhone's view of that plugin would take all touches, also those beside it. Our own answers the same calls. */
const plugin = platform() === 'ios' ? registerPlugin<typeof InAppBrowser>('EmbeddedPage') : InAppBrowser

/** In whole points: Android ignores fractions. */
async function rectangle(place: HTMLElement) {
  const { x, y, width, height } = place.getBoundingClientRect()
  if (platform() === 'ios') return mapValues({ x, y, width, height }, Math.round)
  // Android moves the view by these from the middle of the whole screen.
  const top = y + (await StatusBar.getInfo()).height
  return mapValues(
    { x: x + (width - screen.width) / 2, y: top + (height - screen.height) / 2, width, height },
    Math.round,
  )
}

/**
 * A view of the phone's own lies over the place, and follows it when the keyboard comes up. It would cover other pages
 * and the app's questions, too, so it makes way for them.
 */
const nativeView: Driver = (place, address, { origin, message, loaded, closed, script: onLoad }) => {
  let current = address
  const isTrusted = () => Boolean(origin) && current.startsWith(`${origin}/`)
  const opened = rectangle(place).then(measures =>
    plugin.openWebView({
      url: new URL(address).href, // older iPhones take none with Chinese or a space
      toolbarType: ToolBarType.BLANK,
      activeNativeNavigationForWebview: true,
      ...measures,
    }),
  )
  const listeners = [
    plugin.addListener('urlChangeEvent', ({ url }) => (current = url)),
    plugin.addListener('browserPageLoaded', () => {
      if (onLoad) void plugin.executeScript({ code: onLoad })
      loaded?.()
    }),
    // The view carries only records, so a list comes under `data`.
    plugin.addListener(
      'messageFromWebview',
      ({ detail }) => isTrusted() && message?.(detail?.data ?? detail),
    ),
    plugin.addListener('closeEvent', closed),
  ]
  const resizing = new ResizeObserver(() =>
    opened.then(async () => plugin.updateDimensions(await rectangle(place))),
  )
  resizing.observe(place)
  const makingWay = watch(
    [topPage, isAsking],
    () => (place.style.display = isAsking() || place.closest('.covered') ? 'none' : ''),
    { flush: 'post' },
  )
  return {
    send(script) {
      // The view may have moved on by the time the script arrives.
      const code = `if (location.origin === ${JSON.stringify(origin)}) ${script}`
      if (isTrusted()) plugin.executeScript({ code }).catch(() => {})
    },
    async remove() {
      makingWay()
      resizing.disconnect()
      for (const listener of listeners) await (await listener).remove()
      await opened
      await plugin.close().catch(() => {}) // closed already
    },
  }
}

/** Lays a web page over a place of the app's own page. */
export const embedPage = onPhone ? nativeView : inBrowser
