import { ASSISTANT_URL } from '@/config'
import { assistantPort } from '@/config/assistantPort'
import { clearCookies, setCookies } from '@/device/cookies'

/** Where the sales assistant's pages and its service lie. Nothing else may call the phone. */
export const assistantOrigin = () =>
  ASSISTANT_URL === 'local'
    ? `http://${location.hostname}:${assistantPort(Number(location.port))}`
    : new URL(ASSISTANT_URL).origin

export const assistantRoot = () => `${assistantOrigin()}/m/`

export const sessionCookies = ({ token, csrf }: { token: string; csrf: string }) => ({
  quorra_session: token,
  quorra_csrf: csrf,
})

export const signInPages = (session: { token: string; csrf: string }) =>
  setCookies(assistantRoot(), sessionCookies(session))

export const signOutPages = () => clearCookies(assistantRoot(), ['quorra_session', 'quorra_csrf'])
