import dayjs from 'dayjs'
import { groupBy, sortBy } from 'es-toolkit'
import { salesAdministrators } from '@/api/audience'
import {
  paymentLists,
  queryReturnPaymentDetail,
  queryReturnPaymentTotal,
} from '@/api/marketing/nationalReports'
import { payStatuses } from '@/api/marketing/salesContract'
import { formatAmount, minus, sumOf, times } from '@/utils/money'
import { inDays, today } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { branchOf, contracts, responsibleNameOf, valueOf } from '@server/marketing/contracts/contracts'
import type { Contract } from '@server/marketing/contracts/kinds'
import { contractOf, ordersOf, priceOf } from '@server/marketing/contracts/orders'
import { dayIn, isWithin, periodOf, rate, upTo } from './days'

/** A part of a contract's price, in yuan. */
interface Instalment {
  contractId: number
  amount: number
  dueDay: string
  paidDay?: string
}

/** The terms of payment: the deposit, a part and the rest. A truck has this `payStatus` once the money has come. */
const demoTerms = [
  { share: 0.3, afterDays: 2, payStatus: payStatuses.deposit },
  { share: 0.4, afterDays: 10, payStatus: payStatuses.part },
  { share: 0.3, afterDays: 18, payStatus: payStatuses.full },
]

/**
 * A contract's payments in the demo data. Those that its orders call paid came after some days, at the latest when the
 * first truck was ready. The rest is owed.
 */
function demoInstalments(contract: Stored<Contract>) {
  const orders = ordersOf(contract)
  const dayAfter = (days: number) => inDays(days, contract.signDate)
  const [lastPaidDay] = [today(), ...orders.flatMap(one => one.producedAt?.slice(0, 10) ?? [])].sort()
  return demoTerms.flatMap(({ share, afterDays, payStatus }): Instalment[] => {
    const paid = sumOf(orders, order => (order.payStatus >= payStatus ? priceOf(order) : 0))
    const [paidDay] = [dayAfter(afterDays + (contract.id % 4)), lastPaidDay].sort()
    const term = { contractId: contract.id, dueDay: dayAfter(afterDays) }
    return [
      { ...term, amount: times(paid, share), paidDay },
      { ...term, amount: times(minus(valueOf(contract), paid), share) },
    ].filter(one => one.amount)
  })
}

const instalments = collection<Instalment>('truckInstalments', () =>
  contracts.demo(one => Boolean(one.signDate)).flatMap(demoInstalments),
)

export const amountOf = (parts: Instalment[]) => sumOf(parts, one => one.amount)

/** The payments of all contracts as they stood on a day. */
export function paymentsOn(day: string) {
  const month = periodOf(day, 'month')
  const all = instalments.all(one => isWithin(contractOf(one).signDate, upTo(day)))
  const open = all.filter(one => !isWithin(one.paidDay, upTo(day)))
  const collected = all.filter(one => isWithin(one.paidDay, month))
  return {
    open,
    /** Payments that have come in this month. */
    collected,
    /** Payments that are due in this month, also those that have come. */
    due: all.filter(one => one.dueDay.startsWith(day.slice(0, 7))),
    overdue: open.filter(one => one.dueDay < day),
    /** Payments that are due by the end of the month, and weren't paid before its start. */
    target: all.filter(
      one => one.dueDay.slice(0, 7) <= day.slice(0, 7) && (one.paidDay ?? day) >= month.from,
    ),
  }
}

serve(queryReturnPaymentTotal, salesAdministrators, ({ queryDate }) => {
  const day = dayIn(queryDate)
  const { open, collected, due, target } = paymentsOn(day)
  return {
    monthTargetReturnPaymentAmount: amountOf(target),
    monthReturnPaymentAmount: amountOf(collected),
    monthReturnPaymentRatio: `${rate(amountOf(collected), amountOf(target))}%`,
    todayReturnPaymentAmount: amountOf(collected.filter(one => one.paidDay === day)),
    totalOutAmount: amountOf(open),
    monthExpireAmount: amountOf(due),
  }
})

/** The payments by contract, the earliest due first. */
const byContract = (parts: Instalment[]) =>
  sortBy(Object.values(groupBy(parts, one => one.contractId)), [([first]) => first.dueDay])
const amountText = (parts: Instalment[]) => `${formatAmount(amountOf(parts))}元`

serve(
  queryReturnPaymentDetail,
  salesAdministrators,
  ({ queryDate, buyer, type = paymentLists.collected, ...page }) => {
    const day = dayIn(queryDate)
    const { open, collected, due, overdue } = paymentsOn(day)
    const payments = collected.toSorted((a, b) => b.paidDay!.localeCompare(a.paidDay!)).map(one => [one])
    const views: Record<number, Instalment[][]> = {
      [paymentLists.collected]: payments,
      [paymentLists.due]: byContract(due),
      [paymentLists.overdue]: byContract(overdue),
    }
    const view = views[type]
    refuseUnless(view, '货款类型不正确')
    const found = view.filter(([first]) => finds(buyer, contractOf(first).buyer))
    const list = pageOf(found, page, parts => {
      const contract = contractOf(parts[0])
      const { paidDay, dueDay } = parts[0]
      return {
        buyer: contract.buyer,
        contractNo: contract.contractNumber,
        remainAmountStr: amountText(open.filter(one => one.contractId === contract.id)),
        accountName: responsibleNameOf(contract),
        parentDeptName: branchOf(contract),
        amountStr: amountText(parts),
        ...(type === paymentLists.collected && { statisticsDate: paidDay }),
        ...(type === paymentLists.overdue && { overdueDay: dayjs(day).diff(dueDay, 'day') }),
      }
    })
    return { totalNum: found.length, totalMoney: amountOf(found.flat()), list }
  },
)
