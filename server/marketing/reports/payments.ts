import dayjs from 'dayjs'
import { groupBy } from 'es-toolkit'
import { salesAdministrators } from '@/api/audience'
import { queryReturnPaymentDetail, queryReturnPaymentTotal } from '@/api/marketing/nationalReports'
import { formatAmount, sumOf, times } from '@/utils/money'
import { today } from '@server/core/clock'
import { collection } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { branchOf, contracts, ownerNameOf, valueOf } from '@server/marketing/contracts/contracts'
import { contractOf } from '@server/marketing/contracts/orders'
import { dayIn, isWithin, periodOf, rate, upTo } from './days'

/** A part of a contract's price, in yuan. */
interface Instalment {
  contractId: number
  amount: number
  dueDay: string
  paidDay?: string
}

const demoTerms = [
  { share: 0.3, afterDays: 2 },
  { share: 0.4, afterDays: 30 },
  { share: 0.3, afterDays: 90 },
]

/** Most buyers pay within some days, and a few owe their last part. */
const instalments = collection<Instalment>('truckInstalments', () =>
  contracts
    .all(one => Boolean(one.signDate))
    .flatMap(contract =>
      demoTerms.map(({ share, afterDays }, nth) => {
        const [dueDay, paidDay] = [afterDays, afterDays + (contract.id % 4)].map(days =>
          dayjs(contract.signDate).add(days, 'day').format('YYYY-MM-DD'),
        )
        const isPaid = paidDay <= today() && (nth < 2 || contract.id % 9 > 0)
        const amount = times(valueOf(contract), share)
        return { contractId: contract.id, amount, dueDay, ...(isPaid && { paidDay }) }
      }),
    ),
)

export const amountOf = (parts: Instalment[]) => sumOf(parts, one => one.amount)

/** As things stood on that day. */
export function paymentsOn(day: string) {
  const month = periodOf(day, 'month')
  const all = instalments.all(one => isWithin(contractOf(one).signDate, upTo(day)))
  const open = all.filter(one => !isWithin(one.paidDay, upTo(day)))
  const collected = all.filter(one => isWithin(one.paidDay, month))
  return {
    open,
    collected,
    due: all.filter(one => one.dueDay.startsWith(day.slice(0, 7))),
    overdue: open.filter(one => one.dueDay < day),
    /** What the month has taken over from those before. */
    carried: [...open, ...collected].filter(one => one.dueDay < month.from),
  }
}

serve(queryReturnPaymentTotal, salesAdministrators, ({ queryDate }) => {
  const day = dayIn(queryDate)
  const { open, collected, due, carried } = paymentsOn(day)
  const target = amountOf([...due, ...carried])
  return {
    monthTargetReturnPaymentAmount: target,
    monthReturnPaymentAmount: amountOf(collected),
    monthReturnPaymentRatio: `${rate(amountOf(collected), target)}%`,
    todayReturnPaymentAmount: amountOf(collected.filter(one => one.paidDay === day)),
    totalOutAmount: amountOf(open),
    monthExpireAmount: amountOf(due),
  }
})

const byContract = (parts: Instalment[]) => Object.values(groupBy(parts, one => one.contractId))
const amountText = (parts: Instalment[]) => `${formatAmount(amountOf(parts))}元`

serve(queryReturnPaymentDetail, salesAdministrators, ({ queryDate, buyer, type = 1, ...page }) => {
  const day = dayIn(queryDate)
  const { open, collected, due, overdue } = paymentsOn(day)
  const payments = collected.toSorted((a, b) => b.paidDay!.localeCompare(a.paidDay!)).map(one => [one])
  const view = [payments, byContract(due), byContract(overdue)][type - 1]
  refuseUnless(view, '货款类型不正确')
  const found = view.filter(([first]) => finds(buyer, contractOf(first).buyer))
  const list = pageOf(found, page, parts => {
    const [contract, { paidDay, dueDay }] = [contractOf(parts[0]), parts[0]]
    return {
      buyer: contract.buyer,
      contractNo: contract.contractNumber,
      remainAmountStr: amountText(open.filter(one => one.contractId === contract.id)),
      accountName: ownerNameOf(contract),
      parentDeptName: branchOf(contract),
      amountStr: amountText(parts),
      ...(type === 1 && { statisticsDate: paidDay }),
      ...(type === 3 && { overdueDay: dayjs(day).diff(dueDay, 'day') }),
    }
  })
  return { totalNum: found.length, totalMoney: amountOf(found.flat()), list }
})
