import { Browser } from '@capacitor/browser'
import { childView } from '@/runtime/childView'
import { isSecondTap } from '@/runtime/taps'
import { onPhone } from './platform'

/** Leaves an address to the phone: its browser, or its app store. */
export function openInSystem(address: string) {
  const { protocol, href } = new URL(address, location.href)
  if (!/^(https?|itms-apps):$/.test(protocol)) return
  if (onPhone) location.href = href
  else open(href)
}

/** Shows a web page over the current one, with a way back. A phone would open it twice for a double tap. */
export function openWebView(address: string, title?: string) {
  const { protocol, href } = new URL(address, location.href)
  if (!/^https?:$/.test(protocol) || isSecondTap()) return
  if (onPhone) void Browser.open({ url: href, toolbarColor: '#ffffff' })
  else childView.value = { address: href, title }
}
