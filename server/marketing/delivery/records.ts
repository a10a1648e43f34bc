/*
 * Keeps what is known about a truck around its departure: the decisions made before it leaves, and
 * the delivery with its sign afterwards. Both are found by VIN. The gate reads the preparation for
 * a fixed dispatch type and adds the delivery once the shipment is posted; signing then fills in
 * the `sign` that every delivery has from the start. The demo deliveries are derived from the
 * shipped orders, so the two agree.
 */
import { signStatuses, type CertCheckRecord, type SignStatus } from '@/api/marketing/deliveryOperation'
import { deliveTypes } from '@/api/marketing/shippingReceipt'
import { cast, type Actor } from '@server/core/cast'
import { collection, type Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { deriveRoles } from '@server/core/standing'
import { demoContractIds } from '@server/marketing/contracts/demo'
import type { SaleOrder } from '@server/marketing/contracts/kinds'
import { ordersOf, saleOrders } from '@server/marketing/contracts/orders'

const { headquarters, factoryClerk } = cast

const demoRoles = {
  [headquarters.memberId]: ['delivery', 'signConfirmer'],
  [factoryClerk.memberId]: ['delivery'],
}
deriveRoles('delivery', ({ id }) => demoRoles[id] ?? [])

export const shippedOrders = () => saleOrders.all(order => Boolean(order.shippedAt))
/**
 * Orders still without a finished truck are left out, as they can't stand at the gate.
 */
export const demoOrdersAtGate = () =>
  ordersOf({ id: demoContractIds.atGate }).filter(order => order.producedAt)

/** Decisions about a truck before it leaves. */
interface Preparation {
  vin: string
  /**
   * While no dispatch is current, this type takes precedence over the one chosen at the gate.
   */
  dispatchType?: number
  hold?: { reason: string; remark: string }
  check?: CertCheckRecord
}

const preparations = collection<Preparation>('deliveryPreparations', () => {
  // Of the last three trucks, the first gets a type and the second a hold. The third stays without
  // a preparation.
  const [typed, held] = demoOrdersAtGate().slice(-3)
  return [
    { vin: typed.vin!, dispatchType: deliveTypes.fetched },
    { vin: held.vin!, hold: { reason: '1', remark: '客户场地下周才能收车' } },
  ]
})

export const preparationOf = (vin: string) => preparations.where('vin', vin).at(0)

/** Stores a decision about a truck. */
export const prepare = (vin: string, changes: Omit<Preparation, 'vin'>) =>
  preparations.update((preparationOf(vin) ?? preparations.insert({ vin })).id, changes)

export interface Sign {
  status: SignStatus
  signTime: string
  signManName: string
  signManId?: number
  /** The time of the entry, maybe days after `signTime`. */
  toldAt?: string
  attachments: { url: string; fileName?: string }[]
  remark: string
}

/** A truck with a posted shipment, which it keeps for good. */
export interface Delivery {
  vin: string
  orderId: number
  deliverTime: string
  deliverPerson: string
  /** The files of the sign-off sheets for the title documents. */
  sheets: string[]
  modifyTime: string
  menderName: string
  sign: Sign
}

/**
 * The unsigned `sign` is a full object, so readers can use `sign.status` without asking whether
 * anybody has signed.
 */
export const newDelivery = ({ id, vin }: Stored<SaleOrder>, time: string, name: string): Delivery => ({
  vin: vin!,
  orderId: id,
  deliverTime: time,
  deliverPerson: name,
  sheets: [],
  modifyTime: time,
  menderName: name,
  sign: { status: signStatuses.unsigned, signTime: '', signManName: '', attachments: [], remark: '' },
})

const demoSign = (status: SignStatus, signTime: string, signer: Actor): Sign => ({
  status,
  signTime,
  signManName: signer.name,
  signManId: signer.memberId,
  attachments: [{ url: demoPhoto('签收单'), fileName: '签收单.jpg' }],
  remark: '外观完好，随车资料齐全',
})

export const deliveries = collection<Delivery>('deliveries', () =>
  shippedOrders().map(order => {
    // A signed order gets a confirmed sign. A fetched one without `signedAt` counts as signed at
    // departure but still awaits the confirmer, and any other is unsigned.
    const { shippedAt = '', signedAt, deliveType } = order
    const delivery = {
      ...newDelivery(order, shippedAt, factoryClerk.name),
      sheets: [demoPhoto('权证签收单')],
    }
    if (signedAt) return { ...delivery, sign: demoSign(signStatuses.confirmed, signedAt, headquarters) }
    return deliveType === deliveTypes.fetched
      ? { ...delivery, sign: demoSign(signStatuses.signed, shippedAt, factoryClerk) }
      : delivery
  }),
)

/**
 * Undefined means that no shipment is posted. The gate relies on this to post a truck only once.
 */
export const deliveryOf = (vin: string | undefined) => deliveries.where('vin', vin).at(0)

export const ambiguousVin = '匹配到多台车辆，请输入完整车架号'
