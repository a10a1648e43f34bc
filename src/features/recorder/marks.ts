// The phone's marks on cards: which one it may connect without asking, and which it must not.
import { BindingState } from '@/device/hushbox/constants'
import { stored } from '@/device/storage'
import { log } from '@/utils/logger'
import { hushboxDeviceBinding } from './deviceBinding'
import { clearLink, discovered, endAutoConnect, sharedLink } from './link'
import { trail } from './trail/sdk'

/** The card that the user has unbound, and whether the service knows. Only his own connect removes this mark. */
export const unboundTombstone = stored<{ sn: string; at: number; confirmed?: true }>(
  'hushbox_unbound_tombstone',
  { of: 'phone' },
)
/** A card that has reported that it holds no binding. */
export const cardNoBindingMark = stored<{ sn: string; at: number }>('hushbox_card_no_binding', {
  of: 'phone',
})
/** A card that the user has bound, until the service has answered. */
export const unreportedBinding = stored<string>('hushbox_unreported_binding', { of: 'phone' })
const persistedBinding = stored<{ state: number; sn: string }>('hushbox_last_binding', { of: 'phone' })

/** The last known binding. A connect updates its state. */
export const latch = { state: BindingState.IDLE as number, sn: '' }

export const hbIsUnbound = (sn?: string | null) => Boolean(sn) && unboundTombstone.get()?.sn === sn

export function hbMarkUnbound(sn: string) {
  log(`[Hushbox] 写入解绑墓碑 sn=${sn}（该设备在用户显式重新绑定前不再自动连接/重锁）`)
  unboundTombstone.set({ sn, at: Date.now() })
  if (unreportedBinding.get() === sn) unreportedBinding.remove()
  if (latch.sn === sn) clearPersistedBinding()
  if (sharedLink.connectedId === sn) clearLink()
  discovered.delete(sn)
}

/** `explicit` stands for the user's own connect. */
export function persistBoundSn(given: string, { explicit = false } = {}) {
  const sn = given || latch.sn
  if (hbIsUnbound(sn) && !explicit) return trail.refusesLatch(sn)
  if (hbIsUnbound(sn)) {
    log(`[Hushbox] 清除解绑墓碑 sn=${sn}（用户显式绑定成功）`)
    unboundTombstone.remove()
  }
  if (explicit && cardNoBindingMark.get()?.sn === sn) {
    log(`[Hushbox] 清除卡内无绑定标记 sn=${sn}（手动绑定成功）`)
    cardNoBindingMark.remove()
  }
  persistedBinding.set(Object.assign(latch, { state: BindingState.BOUND, sn }))
}

export function restoreLastBinding() {
  const kept = persistedBinding.get()
  if (latch.state === BindingState.BOUND || kept?.state !== BindingState.BOUND) return
  if (hbIsUnbound(kept.sn)) {
    trail.dropsLatch(kept.sn)
    return clearPersistedBinding()
  }
  trail.restoresLatch(kept.sn)
  Object.assign(latch, kept)
}

export function clearPersistedBinding() {
  Object.assign(latch, { state: BindingState.IDLE, sn: '' })
  persistedBinding.remove()
  discovered.clear()
  endAutoConnect()
}

/** Sets the binding that the workbench and "我的" show. A card that the user has unbound always shows as unbound. */
export function hbUpdateDeviceBindingCache(status: string, sn?: string | null, fetchedAt?: number) {
  const shown = hbIsUnbound(sn)
    ? { status: 'unbound', serialNumber: null }
    : { status, serialNumber: sn || null }
  hushboxDeviceBinding.value = { ...shown, checkedAt: Date.now(), fetchedAt }
}
