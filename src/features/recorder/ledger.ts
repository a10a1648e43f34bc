// The service's record of who has which card. It overrides the phone's own marks.
import { log, warn } from '@/utils/logger'
import { hbUpLog, hbUpWarning } from './diagnostics'
import { codeOf, ignore, wordsOf } from './errors'
import { identityNeedsRefresh } from './identity'
import { clearLink, getHushboxSafe, pushHostEvent, sharedLink } from './link'
import {
  clearPersistedBinding,
  hbUpdateDeviceBindingCache,
  latch,
  persistBoundSn,
  unboundTombstone,
  unreportedBinding,
} from './marks'
import { hbIdentityApi, isDefinitive } from './session'
import { timeSince, within } from './waiting'

interface Binding {
  status: string
  serialNumber: string | null
  boundAt?: string
}

const BIND_VERDICT_TTL_MS = 600_000
const verdictWait = 3000
const restAfterFailure = 60_000

let bindVerdict: { status: string; sn: string; at: number; source: string } | undefined
let fetching: Promise<typeof bindVerdict> | undefined
let failedAt = 0

/** Returns whether the status is known. */
export function setBindVerdict(given: string, sn: string | null | undefined, source: string) {
  const status = String(given).toLowerCase()
  if (!['bound', 'unbound'].includes(status)) return false
  bindVerdict = { status, sn: sn ?? '', at: Date.now(), source }
  log(`[HB-VERDICT] 服务端裁决更新 status=${status} sn=${sn || '-'} source=${source}`)
  return true
}

/** The verdict of the last ten minutes, if any. */
export const getBindVerdict = () =>
  bindVerdict && timeSince(bindVerdict.at) <= BIND_VERDICT_TTL_MS ? bindVerdict : undefined

export function clearBindVerdict() {
  bindVerdict = undefined
  failedAt = 0
}

/** Marks the card as bound by the user. `hbBindDeviceOnServer` reports it to the service. */
export function noteUserBinding(sn: string, source: string) {
  persistBoundSn(sn, { explicit: true })
  unreportedBinding.set(sn)
  setBindVerdict('bound', sn, source)
}

/** Reports a new binding to the service, if it hasn't confirmed it yet. Fails if there is no answer. */
export async function hbBindDeviceOnServer() {
  const sn = unreportedBinding.get()
  if (!sn) return
  try {
    const { status, boundAt } = await hbIdentityApi<Binding>('/v1/identity/device-bindings', 'POST', {
      serialNumber: sn,
    })
    hbUpLog(`[ID] 服务端绑定 sn=${sn} status=${status || 'bound'} boundAt=${boundAt}`)
    if (unreportedBinding.get() === sn) hbUpdateDeviceBindingCache(status || 'bound', sn)
  } catch (error) {
    if (!isDefinitive(error)) throw error
    if (unreportedBinding.get() === sn) dropBinding(sn, String(codeOf(error)))
  }
  if (unreportedBinding.get() === sn) unreportedBinding.remove()
}

/** Drops a binding that the service has refused. */
function dropBinding(sn: string, error: string) {
  clearPersistedBinding()
  clearBindVerdict()
  hbUpdateDeviceBindingCache('unbound')
  if (sharedLink.connectedId === sn) {
    clearLink()
    getHushboxSafe()?.disconnect().catch(ignore)
  }
  pushHostEvent('ble.bindState', { sn, state: 'failed', error, final: true })
}

/** Reads the user's binding from the service, after reporting a new one. */
export async function fetchDeviceBinding() {
  await hbBindDeviceOnServer()
  const before = bindVerdict
  const { status, serialNumber } = await hbIdentityApi<Binding>('/v1/identity/user-device-bindings')
  if (bindVerdict && bindVerdict !== before) return bindVerdict // newer than the answer
  return { status: status || 'unbound', sn: serialNumber || '' }
}

/** Returns a fresh verdict, or nothing: then no card connects. */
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
  const answer = await within(verdictWait, pending, () => logMissing(`超时（3s，reason=${reason}）`))
  if (answer && setBindVerdict(answer.status, answer.sn, 'auto-gate')) return getBindVerdict()
  failedAt = Date.now()
  return undefined
}

/** Unbinds the card at the service, once. A binding that the service reports later was made by another phone. */
export async function hbUnbindDeviceOnServer(sn: string) {
  const ownTombstone = () => [unboundTombstone.get()].find(tombstone => tombstone?.sn === sn)
  if (ownTombstone()?.confirmed) return
  try {
    const { status } = await hbIdentityApi<Binding>('/v1/identity/device-bindings/unbind', 'POST', {
      serialNumber: sn,
    })
    identityNeedsRefresh.set({ at: Date.now() })
    hbUpLog(`[ID] 服务端解绑成功 sn=${sn}（此刻不轮换密钥：旧钥仍匹配卡内公钥，下次绑定前再取新钥）`)
    const tombstone = ownTombstone()
    if (!tombstone) return
    unboundTombstone.set({ ...tombstone, confirmed: true })
    if (!latch.sn) hbUpdateDeviceBindingCache(status || 'unbound') // unless another card is bound
  } catch (error) {
    hbUpWarning(`[ID] 服务端解绑失败（绑定记录保留，不影响蓝牙侧）：${wordsOf(error)}`)
  }
}
