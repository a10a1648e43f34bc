import { Capacitor, CapacitorCookies } from '@capacitor/core'
import { onPhone } from './platform'

/** A `Response` hides `Set-Cookie`. The phone's client and the local back-end repeat it under this name. */
export const cookiesReceived = 'X-Set-Cookie'

/** A browser refuses to send a `Cookie` header of ours; the local back-end reads the other name too. */
export const cookieHeader = (cookies: Record<string, string>) => ({
  [onPhone ? 'Cookie' : 'X-Cookie']: Object.entries(cookies)
    .map(pair => pair.join('='))
    .join('; '),
})

export const cookieIn = ({ headers }: Response, name: string) =>
  new RegExp(`${name}=\\s*([^;,\\s]*)`).exec(headers.get(cookiesReceived) ?? '')?.[1] ?? ''

/** A browser shares its cookies between the ports of a host, so the app can write those of a local page. */
async function write(url: string, key: string, value: string, expires?: string) {
  const path = new URL(url).pathname
  // The plugin appends the path to the cookie's text, and has no field for the other two attributes.
  const secured = Capacitor.getPlatform() === 'android' ? `${path}; Secure; SameSite=None` : path
  if (onPhone) await CapacitorCookies.setCookie({ url, key, value, path: secured, expires })
  else document.cookie = `${key}=${value}; Path=${path}${expires ? `; Expires=${expires}` : ''}`
}

/** For the web pages below an address. Answers with the names of those that couldn't be set. */
export async function setCookies(url: string, cookies: Record<string, string>) {
  const written = await Promise.allSettled(Object.entries(cookies).map(pair => write(url, ...pair)))
  return Object.keys(cookies).filter((_, index) => written[index].status === 'rejected')
}

function remove(url: string, key: string) {
  // On an iPhone, one that expires stays with the pages.
  if (Capacitor.getPlatform() === 'ios') return CapacitorCookies.deleteCookie({ url, key })
  return write(url, key, '', new Date(0).toUTCString())
}

export const clearCookies = (url: string, names: string[]) =>
  Promise.allSettled(names.map(name => remove(url, name)))
