import { Capacitor, CapacitorCookies } from '@capacitor/core'
import { onPhone } from './platform'

/** A header with the value of `Set-Cookie`, which a `Response` hides. The phone's client and the local back-end add it. */
export const cookiesReceived = 'X-Set-Cookie'

/** A header with these cookies. A browser doesn't allow `Cookie`, so the local back-end also reads another name. */
export const cookieHeader = (cookies: Record<string, string>) => ({
  [onPhone ? 'Cookie' : 'X-Cookie']: Object.entries(cookies)
    .map(pair => pair.join('='))
    .join('; '),
})

export const cookieIn = ({ headers }: Response, name: string) =>
  new RegExp(`${name}=\\s*([^;,\\s]*)`).exec(headers.get(cookiesReceived) ?? '')?.[1] ?? ''

/** In a browser, the ports of a host share their cookies, so the app can set those of a local page. */
async function write(url: string, key: string, value: string, expires?: string) {
  const path = new URL(url).pathname
  // The plugin has no fields for these attributes, but appends the path to the cookie's text.
  const secured = Capacitor.getPlatform() === 'android' ? `${path}; Secure; SameSite=None` : path
  if (onPhone) await CapacitorCookies.setCookie({ url, key, value, path: secured, expires })
  else document.cookie = `${key}=${value}; Path=${path}${expires ? `; Expires=${expires}` : ''}`
}

/** Sets cookies for the web pages below an address. Returns the names of those that failed. */
export async function setCookies(url: string, cookies: Record<string, string>) {
  const written = await Promise.allSettled(Object.entries(cookies).map(pair => write(url, ...pair)))
  return Object.keys(cookies).filter((_, index) => written[index].status === 'rejected')
}

function remove(url: string, key: string) {
  // On an iPhone, web pages keep an expired cookie.
  if (Capacitor.getPlatform() === 'ios') return CapacitorCookies.deleteCookie({ url, key })
  return write(url, key, '', new Date(0).toUTCString())
}

export const clearCookies = (url: string, names: string[]) =>
  Promise.allSettled(names.map(name => remove(url, name)))
