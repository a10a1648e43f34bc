import { ASSISTANT_URL } from '@/config'
import { assistantPort } from '@/config/assistantPort'
import { clearCookies, setCookies } from '@/device/cookies'
import { platform } from '@/device/platform'
import { log, warn } from '@/utils/logger'

/** Returns the origin of the sales assistant's pages and its server. Only pages from there may use the phone. */
export const assistantOrigin = () =>
  ASSISTANT_URL === 'local'
    ? `http://${location.hostname}:${assistantPort(Number(location.port))}`
    : new URL(ASSISTANT_URL).origin

export const assistantRoot = () => `${assistantOrigin()}/m/`

export const sessionCookies = ({ token, csrf }: { token: string; csrf: string }) => ({
  quorra_session: token,
  quorra_csrf: csrf,
})

const logCookies = (what: string) =>
  log(`[HB-SES] ${platform()} cookie ${what}（domain=${assistantOrigin().split('//')[1]}）`)

/** Signs the assistant's pages in by cookies. Returns whether both are set. */
export async function signInPages(session: { token: string; csrf: string }) {
  const refused = await setCookies(assistantRoot(), sessionCookies(session))
  for (const name of refused) warn(`[HB-SES] cookie 注入单项失败 name=${name}`)
  logCookies(`注入 ${2 - refused.length}/2`)
  return !refused.length
}

export async function signOutPages() {
  await clearCookies(assistantRoot(), ['quorra_session', 'quorra_csrf'])
  logCookies('已按域清除')
}
