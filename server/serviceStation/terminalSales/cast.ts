import { intentionStatuses } from '@/api/serviceStation/intention'
import { payWays, type PayWay } from '@/api/serviceStation/payment'
import { audit, saleStatus } from '@/api/serviceStation/terminalSales'
import type { CodeOf } from '@/utils/codes'
import type { DemoCustomer } from '../customers'
import { demoStations } from '../serviceOrder/cast'

// Seeds, tests and stories name demo sales by this table, so it loads nothing of the back-end.

export interface DemoSale {
  status: CodeOf<typeof saleStatus>
  customer: DemoCustomer
  payWay?: PayWay
  auditStatus?: CodeOf<typeof audit>
  discount?: number
}

/** The demo sales of each of the two demo stations, the oldest first. */
export const demoSales = {
  voided: { status: saleStatus.voided, customer: 'person' },
  invoiced: { status: saleStatus.signed, customer: 'fleet', payWay: payWays.transfer },
  invoiceFailed: { status: saleStatus.paid, customer: 'unlucky', payWay: payWays.byCode },
  paidByPerson: { status: saleStatus.paid, customer: 'person', payWay: payWays.byCode },
  paidBefore: { status: saleStatus.signed, customer: 'regular', payWay: payWays.transfer, discount: 0.95 },
  paid: { status: saleStatus.paid, customer: 'regular', payWay: payWays.byCode, discount: 0.95 },
  offline: { status: saleStatus.submitted, customer: 'fleet', payWay: payWays.offline },
  secondOffline: { status: saleStatus.submitted, customer: 'fleet', payWay: payWays.offline },
  thirdOffline: { status: saleStatus.submitted, customer: 'fleet', payWay: payWays.offline },
  onCredit: { status: saleStatus.submitted, customer: 'station', payWay: payWays.onCredit },
  byTransfer: { status: saleStatus.submitted, customer: 'fleet', payWay: payWays.transfer },
  byCode: { status: saleStatus.submitted, customer: 'person', payWay: payWays.byCode },
  rejected: { status: saleStatus.saved, customer: 'person', auditStatus: audit.rejected, discount: 0.7 },
  approved: { status: saleStatus.saved, customer: 'fleet', auditStatus: audit.passed, discount: 0.88 },
  saved: { status: saleStatus.saved, customer: 'regular', discount: 0.95 },
} satisfies Record<string, DemoSale>
export type DemoSaleName = keyof typeof demoSales

export const demoSaleId = (name: DemoSaleName, orgId = demoStations[0]) =>
  800 + 50 * demoStations.indexOf(orgId) + Object.keys(demoSales).indexOf(name)

const { cancelled, done, toSign, toShip, toPay, inApproval, toEngineer, toManager } = intentionStatuses

/** The orders that customers have asked for at each station, the oldest first. */
export const demoIntentions = {
  cancelled,
  done,
  toSign,
  toShip,
  toPay,
  inApproval,
  toEngineer,
  toManager,
  /** An order without a parts manager. */
  unassigned: toManager,
}
export type DemoIntentionName = keyof typeof demoIntentions

/** The id of a demo order. Its sale has the same. */
export const demoIntentionId = (name: DemoIntentionName, orgId = demoStations[0]) =>
  701 + 10 * demoStations.indexOf(orgId) + Object.keys(demoIntentions).indexOf(name)
