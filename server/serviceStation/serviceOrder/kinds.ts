import type { InvoiceFlag } from '@/api/serviceStation/customer'
import type { BusiAttach, OrderInfo, PhotoDraft } from '@/api/serviceStation/serviceOrder'
import type { Point } from '@/device/location'

/** The place and time of a step of the crew. `reason` tells why parts are fetched a second time. */
export type Mark = Partial<Point> & { address: string; time: string; reason?: string }

export type MarkName = 'depart' | 'arrive' | 'start' | 'pickupStart' | 'pickupEnd' | 'finish'

/** The fields that pages show as they are stored. */
export const shownAsStored = [
  'orderNo',
  'type',
  'powerExchangeFlag',
  'copyType',
  'status',
  'repairStatusCode',
  'contactMan',
  'contactPhone',
  'truckVin',
  'submitTime',
  'techDesc',
  'leaderId',
  'workerIdList',
  'gpsId',
  'actualMileage',
  'isFirstMaintain',
  'shutDownFlag',
  'supplierRepairFlag',
  'abnormalDesc',
] as const

export interface Order extends Pick<OrderInfo, (typeof shownAsStored)[number]> {
  orgId: number
  /** The place of a truck that doesn't come to the station, in GCJ-02 like all places here. */
  truckLocation?: Point & { address: string }
  /** All dispatches, of which the last one counts. The crew are users, the dispatcher is a member. */
  dispatches: { workerIdList: number[]; dispatcherId: number; time: string }[]
  marks: Partial<Record<MarkName, Mark>>
  /** The reason why another station has handed the order on. */
  changeReason?: string
  /** The time at which the station got it from another one. */
  handedOn?: string
  photoDraft?: PhotoDraft[]
  photos: BusiAttach[]
  faultPartFirstLevel?: string
  faultPartSecondLevel?: string
  abnormalOption?: string
  payerId?: number
  invoiceFlag?: InvoiceFlag
  /** The number and the status of the warranty claim. */
  settleNo?: string
  settleStatusName?: string
}
