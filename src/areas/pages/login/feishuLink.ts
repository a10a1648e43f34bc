import { stored } from '@/device/storage'

const lastStarted = stored<Started>('feishuAuthorisation', { of: 'phone' })
const goodFor = 5 * 60_000

interface Started {
  state: string
  at: number
  /** The category in the link that began the sign-in. */
  defaultCategoryId?: string
  /** Whether the authorisation began with a link that had a code. */
  again: boolean
}

/** Remembers that this browser asks the chat platform to sign the user in. Returns the error, if that fails. */
export const keepAuthorisation = (started: Omit<Started, 'at'>) =>
  lastStarted.save({ ...started, at: Date.now() })

/** Takes the authorisation that was started last, if that was only minutes ago. */
export function takeAuthorisation(): Started | undefined {
  const started = lastStarted.take()
  return started && Date.now() - started.at < goodFor ? started : undefined
}

/** The page that a link's `state` names, or '' for the home page. `state` has "@" for its first "&". */
export function routeOf(state = '') {
  if (!state) return ''
  const route = state.replace('@', '&')
  return `${route}${route.includes('?') ? '&' : '?'}from=feishu`
}
