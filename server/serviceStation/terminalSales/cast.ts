import type { PayWay } from '@/api/serviceStation/payment'
import type { DemoCustomer } from '../customers'
import { demoStations } from '../serviceOrder/cast'

// Seeds, tests and stories name demo sales by this, so it loads nothing of the back-end.

export interface DemoSale {
  status: number
  customer: DemoCustomer
  payWay?: PayWay
  auditStatus?: number
  discount?: number
}

/** What each of the two demo stations has sold, the oldest first. */
export const demoSales = {
  voided: { status: 230, customer: 'person' },
  invoiced: { status: 221, customer: 'fleet', payWay: 21 },
  invoiceFailed: { status: 220, customer: 'unlucky', payWay: 10 },
  paidByPerson: { status: 220, customer: 'person', payWay: 10 },
  paidBefore: { status: 221, customer: 'regular', payWay: 21, discount: 0.95 },
  paid: { status: 220, customer: 'regular', payWay: 10, discount: 0.95 },
  offline: { status: 213, customer: 'fleet', payWay: 0 },
  secondOffline: { status: 213, customer: 'fleet', payWay: 0 },
  thirdOffline: { status: 213, customer: 'fleet', payWay: 0 },
  onCredit: { status: 213, customer: 'station', payWay: 6 },
  byTransfer: { status: 213, customer: 'fleet', payWay: 21 },
  byCode: { status: 213, customer: 'person', payWay: 10 },
  rejected: { status: 200, customer: 'person', auditStatus: -1, discount: 0.7 },
  approved: { status: 200, customer: 'fleet', auditStatus: -2, discount: 0.88 },
  saved: { status: 200, customer: 'regular', discount: 0.95 },
} satisfies Record<string, DemoSale>
export type DemoSaleName = keyof typeof demoSales

export const demoSaleId = (name: DemoSaleName, orgId = demoStations[0]) =>
  800 + 50 * demoStations.indexOf(orgId) + Object.keys(demoSales).indexOf(name)
