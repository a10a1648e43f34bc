// The service decides which card is the user's. No other card connects by itself.
import { log, warn } from '@/utils/logger'
import {
  boundCard,
  clearPersistedBinding,
  cardNoBindingMark,
  hbIsUnbound,
  hbUpdateDeviceBindingCache,
  unboundTombstone,
  unreportedCard,
} from './cards'
import { hbUpLog, hbUpWarning } from './diagnostics'
import { codeOf, ignore, wordsOf } from './errors'
import { identityNeedsRefresh } from './identity'
import { clearLink, getHushboxSafe, pushHostEvent, sharedLink } from './link'
import { hbIdentityApi, isDefinitive } from './session'
import { timeSince, within } from './waiting'

interface Binding {
  status: string
  serialNumber: string | null
  boundAt?: string
}

const BIND_VERDICT_TTL_MS = 600_000
const longestWait = 3000
const restAfterFailure = 60_000

/** What the service has said last. The status is "bound" or "unbound", and `source` is for the log. */
let bindVerdict: { status: string; sn: string; at: number; source: string } | undefined
let fetching: Promise<typeof bindVerdict> | undefined
let failedAt = 0

/** Notes what the service has said. Returns false, and notes nothing, for an unknown status. */
export function setBindVerdict(given: string, sn: string | null | undefined, source: string) {
  const status = String(given).toLowerCase()
  if (!['bound', 'unbound'].includes(status)) return false
  bindVerdict = { status, sn: sn ?? '', at: Date.now(), source }
  log(`[HB-VERDICT] 服务端裁决更新 status=${status} sn=${sn || '-'} source=${source}`)
  return true
}

/** Returns what the service has said in the last ten minutes, if anything. */
export const getBindVerdict = () =>
  bindVerdict && timeSince(bindVerdict.at) <= BIND_VERDICT_TTL_MS ? bindVerdict : undefined

export function clearBindVerdict() {
  bindVerdict = undefined
  failedAt = 0
}

/** Returns what the service says, after asking it if need be. Without an answer, it returns nothing. */
export async function hbEnsureBindVerdict(reason: string) {
  if (getBindVerdict()) return getBindVerdict()
  if (!fetching && timeSince(failedAt) < restAfterFailure) return undefined
  return (fetching ??= fetchVerdict(reason).finally(() => (fetching = undefined)))
}

async function fetchVerdict(reason: string) {
  const logMissing = (why: string) =>
    void warn(`[ble.autoConnect] 拉取服务端绑定裁决${why}→ 本轮按 fail-closed 不连接`)
  const pending = fetchDeviceBinding().catch(error =>
    logMissing(`失败（reason=${reason}）：${wordsOf(error)} `),
  )
  const answer = await within(longestWait, pending, () => logMissing(`超时（3s，reason=${reason}）`))
  if (answer && setBindVerdict(answer.status, answer.sn, 'auto-gate')) return getBindVerdict()
  failedAt = Date.now()
  return undefined
}

/** Reads the user's binding from the service, after reporting a new one. */
export async function fetchDeviceBinding() {
  await hbBindDeviceOnServer()
  const before = bindVerdict
  const { status, serialNumber } = await hbIdentityApi<Binding>('/v1/identity/user-device-bindings')
  if (bindVerdict && bindVerdict !== before) return bindVerdict // newer than the answer
  return { status: status || 'unbound', sn: serialNumber || '' }
}

/** Remembers a card that the user himself has connected. `hbBindDeviceOnServer` tells the service. */
export function rememberUsersCard(sn: string, source: string) {
  if (hbIsUnbound(sn)) {
    log(`[Hushbox] 清除解绑墓碑 sn=${sn}（用户显式绑定成功）`)
    unboundTombstone.remove()
  }
  if (cardNoBindingMark.get() === sn) {
    log(`[Hushbox] 清除卡内无绑定标记 sn=${sn}（手动绑定成功）`)
    cardNoBindingMark.remove()
  }
  boundCard.set(sn)
  unreportedCard.set(sn)
  setBindVerdict('bound', sn, source)
}

/** Reports a new binding to the service, if it hasn't confirmed it yet. Fails if there is no answer. */
export async function hbBindDeviceOnServer() {
  const sn = unreportedCard.get()
  if (!sn) return
  try {
    const { status, boundAt } = await hbIdentityApi<Binding>('/v1/identity/device-bindings', 'POST', {
      serialNumber: sn,
    })
    hbUpLog(`[ID] 服务端绑定 sn=${sn} status=${status || 'bound'} boundAt=${boundAt}`)
    if (unreportedCard.get() === sn) hbUpdateDeviceBindingCache(status || 'bound', sn)
  } catch (error) {
    if (!isDefinitive(error)) throw error
    if (unreportedCard.get() === sn) dropCard(sn, String(codeOf(error)))
  }
  if (unreportedCard.get() === sn) unreportedCard.remove()
}

/** Drops a card that the service hasn't accepted as the user's. */
function dropCard(sn: string, error: string) {
  clearPersistedBinding()
  clearBindVerdict()
  hbUpdateDeviceBindingCache('unbound')
  if (sharedLink.connectedId === sn) {
    clearLink()
    getHushboxSafe()?.disconnect().catch(ignore)
  }
  pushHostEvent('ble.bindState', { sn, state: 'failed', error, final: true })
}

/** Unbinds the card at the service, once: a binding that the service has later was made by another phone. */
export async function hbUnbindDeviceOnServer(sn: string) {
  if (hbIsUnbound(sn) && unboundTombstone.get()?.isReported) return
  try {
    const { status } = await hbIdentityApi<Binding>('/v1/identity/device-bindings/unbind', 'POST', {
      serialNumber: sn,
    })
    identityNeedsRefresh.set({ at: Date.now() })
    hbUpLog(`[ID] 服务端解绑成功 sn=${sn}（此刻不轮换密钥：旧钥仍匹配卡内公钥，下次绑定前再取新钥）`)
    if (!hbIsUnbound(sn)) return // the user has bound it again meanwhile
    unboundTombstone.set({ sn, isReported: true })
    if (!boundCard.get()) hbUpdateDeviceBindingCache(status || 'unbound')
  } catch (error) {
    hbUpWarning(`[ID] 服务端解绑失败（绑定记录保留，不影响蓝牙侧）：${wordsOf(error)}`)
  }
}
