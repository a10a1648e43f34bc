import { stored } from '@/device/storage'

const lastStarted = stored<Started>('feishuAuthorisation', { of: 'phone' })
const goodFor = 5 * 60_000

interface Started {
  state: string
  at: number
  /** Of the link that this authorisation replaces. */
  defaultCategoryId?: string
  /** A link with a code led to it. */
  again: boolean
}

/** Remembers that this browser asks the chat platform who the user is, or answers with the failure. */
export const keepAuthorisation = (started: Omit<Started, 'at'>) =>
  lastStarted.save({ ...started, at: Date.now() })

/** The authorisation that was started last, if that is no more than minutes ago. It answers once. */
export function takeAuthorisation(): Started | undefined {
  const started = lastStarted.take()
  return started && Date.now() - started.at < goodFor ? started : undefined
}

/** The page that a link's `state` names, with "@" in place of its first "&"; "" for the home page. */
export function routeOf(state = '') {
  if (!state) return ''
  const route = state.replace('@', '&')
  return `${route}${route.includes('?') ? '&' : '?'}from=feishu`
}
