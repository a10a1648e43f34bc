import { Browser } from '@capacitor/browser'
import { childView } from '@/runtime/childView'
import { onPhone } from './platform'

/** Opens an address in the phone's browser or app store. */
export function openInSystem(address: string) {
  const { protocol, href } = new URL(address, location.href)
  if (!/^(https?|itms-apps):$/.test(protocol)) return
  if (onPhone) location.href = href
  else open(href)
}

/** Shows a web page over the current page. */
export function openWebView(address: string, title?: string) {
  const { protocol, href } = new URL(address, location.href)
  if (!/^https?:$/.test(protocol)) return
  if (onPhone) void Browser.open({ url: href, toolbarColor: '#ffffff' })
  else childView.value = { address: href, title }
}
