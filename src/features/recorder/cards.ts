// The cards that the phone remembers, also after a restart, by their serial numbers.
import { stored } from '@/device/storage'
import { log } from '@/utils/logger'
import { hushboxDeviceBinding } from './deviceBinding'
import { endAutoConnect } from './link'
import { logLine } from './logLines/sdk'

/** The user's card, which connects by itself. */
export const boundCard = stored<string>('hushbox_bound_card', { of: 'phone' })
/** The card that the user has unbound. Only he can connect it again. `isReported`: the service knows. */
export const unboundTombstone = stored<{ sn: string; isReported?: true }>('hushbox_unbound_card', {
  of: 'phone',
})
/** A card that has lost its binding. Only the user can connect it again. */
export const cardNoBindingMark = stored<string>('hushbox_empty_card', { of: 'phone' })
/** The card that the user has bound, until the service knows. */
export const unreportedCard = stored<string>('hushbox_unreported_card', { of: 'phone' })

export const hbIsUnbound = (sn?: string | null) => Boolean(sn) && unboundTombstone.get()?.sn === sn

/** Remembers the user's card, unless he has unbound it. */
export function persistBoundSn(sn: string) {
  if (hbIsUnbound(sn)) logLine.staysUnbound(sn)
  else boundCard.set(sn)
}

export function clearPersistedBinding() {
  boundCard.remove()
  endAutoConnect()
}

export function hbMarkUnbound(sn: string) {
  log(`[Hushbox] 写入解绑墓碑 sn=${sn}（该设备在用户显式重新绑定前不再自动连接/重锁）`)
  unboundTombstone.set({ sn })
  if (unreportedCard.get() === sn) unreportedCard.remove()
  if (boundCard.get() === sn) clearPersistedBinding()
}

/** Sets the binding that the workbench and "我的" show. A card that the user has unbound always shows as unbound. */
export function hbUpdateDeviceBindingCache(status: string, sn?: string | null, fetchedAt?: number) {
  const shown = hbIsUnbound(sn)
    ? { status: 'unbound', serialNumber: null }
    : { status, serialNumber: sn || null }
  hushboxDeviceBinding.value = { ...shown, checkedAt: Date.now(), fetchedAt }
}
