/*
 * Works out what sellers earn from their contracts and what is left in their cost pools. An award
 * stores rates and a payment day; `detailOf` joins it with the contract's present orders on each
 * read, so counts and bonus totals follow the trucks. The list, the detail and the pool all build
 * on `detailOf`, and all see the caller's own awards alone. The pool adds the contracts' fees to
 * its stored amounts and subtracts the expenses.
 */
import { groupBy, range } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  adjustments,
  awardAmounts,
  expenseFields,
  movementTypes,
  queryAwardDetail,
  queryAwardList,
  queryFeeDetailTotal,
  type AwardOrder,
  type FeePoolRecord,
} from '@/api/marketing/bonus'
import { payStatuses } from '@/api/marketing/salesContract'
import { minus, plus, sumOf, times } from '@/utils/money'
import { collection, type Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { inMonths } from '@server/core/clock'
import { contracts, newestFirst } from './contracts/contracts'
import type { SaleOrder } from './contracts/kinds'
import { contractOf, ordersOf } from './contracts/orders'
import { demoDay } from './demoWork'
import { allSellers } from './reports/scope'
import { branches } from './salesOrganisation'

/** What a contract earns its seller, in yuan. */
interface Award {
  /**
   * The award doesn't store its owner; ownership is read from this contract, so it follows the
   * contract's `ownerId`.
   */
  contractId: number
  perTruck: number
  /** Bonuses are paid for the trucks taken before this day. */
  paidUntil: string
  /** The amount that each truck adds to the cost pool. */
  feePerTruck: number
  overdueAmount: number
  /**
   * Unset counts as not cancelled and is shown as '否'.
   */
  isCancelled?: boolean
}

/**
 * Contracts are sorted before grouping, so the slice keeps the newest 25 signed ones of each
 * owner. The rate follows the id: id 6 gives 1500 + 2 × 250 = 2000 per truck. An overdue amount
 * needs an id divisible by 9 and a signing day no later than `demoDay(90)`.
 */
const awards = collection<Award>('salesAwards', () =>
  Object.values(
    groupBy(newestFirst(contracts.demo(one => Boolean(one.signDate))), one => one.ownerId),
  ).flatMap(own =>
    own.slice(0, 25).map(({ id, signDate }) => ({
      contractId: id,
      perTruck: 1500 + (id % 4) * 250,
      paidUntil: demoDay(45),
      feePerTruck: 300,
      overdueAmount: id % 9 || signDate! > demoDay(90) ? 0 : 186.5,
    })),
  ),
)

const ownAwards = visible(awards, '提奖', (award, { member }) => contractOf(award).ownerId === member.id)

/** A truck's bonus is due once its buyer has paid for it and taken it. */
function orderRowOf(
  { perTruck, paidUntil }: Award,
  { orderNo, modelName, vin, ...order }: SaleOrder,
): AwardOrder {
  // Each key is the reason shown to the seller while its condition is unmet.
  const conditions = {
    货款未结清: order.payStatus === payStatuses.full,
    车辆未发运: order.shippedAt,
    车辆未签收: order.signedAt,
  }
  const reasonList = Object.entries(conditions).flatMap(([reason, isMet]) => (isMet ? [] : reason))
  // The order matters: `signedAt` is known to be set once no reason is left. The comparison is
  // strict, so a truck signed for on the `paidUntil` day itself is payable now, not already paid.
  const stage = reasonList.length ? '达到条件可兑现' : order.signedAt! < paidUntil ? '已兑现' : '当前可兑现'
  return { orderNo, modelName, vin, amount: perTruck, stage, reasonList }
}

function detailOf(award: Stored<Award>) {
  const contract = contractOf(award)
  const orders = ordersOf(contract)
  const orderList = orders.map(order => orderRowOf(award, order))
  // Each truck has exactly one stage, so the three stage totals add up to `prePolicyAmount`. At
  // 2000 for each of 12 trucks, 5 paid, 3 payable and 4 waiting give 10000 + 6000 + 8000 = 24000.
  const amountAt = (stage: AwardOrder['stage']) =>
    sumOf(orderList, one => (one.stage === stage ? one.amount : 0))
  return {
    id: award.id,
    contractNo: contract.contractNumber,
    buyer: contract.actualBuyer,
    awardName: nameOf(contract.ownerId),
    signDate: contract.signDate,
    orderNum: orders.length,
    deliverNum: orders.filter(one => one.shippedAt).length,
    prePolicyAmount: times(award.perTruck, orders.length),
    cashPrizeAmount: amountAt('已兑现'),
    policyAmount: amountAt('当前可兑现'),
    leaveCashPrizeAmount: amountAt('达到条件可兑现'),
    feeAmount: times(award.feePerTruck, orders.length),
    overdueAmount: award.overdueAmount,
    haveCancel: award.isCancelled ? '是' : '否',
    orderList,
  }
}

const detailsOf = (call: Call) => ownAwards(call).all().map(detailOf)

serve(queryAwardList, salesForce, ({ keyWord, type, ...page }, call) => {
  // Types count from 1, so type 1 picks entry 0. A type outside the list finds no entry and is
  // refused.
  const [wanted] = awardAmounts[type - 1] ?? []
  refuseUnless(wanted, '提奖类型不正确')
  const all = detailsOf(call)
  const found = all.filter(one => one[wanted] && finds(keyWord, one.contractNo, one.buyer))
  // The sums run over all the caller's contracts, not over `found`, so a keyword or another type
  // leaves the card totals unchanged.
  const sums = Object.fromEntries(awardAmounts.map(([field]) => [field, sumOf(all, one => one[field])]))
  return {
    data: {
      ...sums,
      contractList: { ...page, ...pageOf(found, page, one => ({ ...one, orderList: undefined })) },
    },
  }
})

// The `id` is the award's, as given in the list, not the contract's.
serve(queryAwardDetail, salesForce, ({ id }, call) => ({ data: detailOf(ownAwards(call).need(id)) }))

// The cost pool

/**
 * The cost pools by member: `feeNew` for newcomers, `bossSaleAmount` from own sales, and the movements, the latest
 * first. A part of the member's bonuses is added when the pool is read.
 */
const feePools = collection<{ feeNew: number; bossSaleAmount: number; movements: FeePoolRecord[] }>(
  'feePools',
  () =>
    allSellers().map(({ id, name }) => ({
      id,
      feeNew: id % 30 ? 0 : 3000,
      bossSaleAmount: 12_000 + (id % 7) * 1000,
      movements: range(12).map(nth => {
        // `nth` 0 is last month and 11 is twelve months back, which puts the latest first.
        const month = inMonths(-nth - 1)
        if (nth % 5 === 2)
          return {
            type: movementTypes.adjustment,
            adjustMonth: month,
            feeAdjust: 1500 - nth * 100,
            remark: '季度达标奖励',
          }
        // Every third field gets an amount, shifted by one each month. At `nth` 3 the first field
        // gets 260 + 0 + 60 = 320 and the second 0.
        const amounts = expenseFields.map((field, kind) => [
          field,
          (nth + kind) % 3 ? 0 : 260 + kind * 85.5 + nth * 20,
        ])
        return {
          type: movementTypes.deduction,
          subtractMonth: month,
          changeName: name,
          remark: '月度报销',
          ...Object.fromEntries(amounts),
        }
      }),
    })),
)

serve(queryFeeDetailTotal, salesForce, ({ type, ...page }, call) => {
  refuseUnless(type === undefined || type === adjustments || expenseFields[type - 1], '费用类型不正确')
  // A member without a pool gets zeros and no movements instead of a refusal.
  const { feeNew = 0, bossSaleAmount = 0, movements = [] } = feePools.get(call.member.id) ?? {}
  // The fee counts for each truck of the contracts, whatever its stage.
  const feeExpect = sumOf(detailsOf(call), one => one.feeAmount)
  const feeSubtract = sumOf(movements, one => sumOf(expenseFields, field => one[field]))
  const feeAdjust = sumOf(movements, one => one.feeAdjust)
  const headsBranch = branches().some(one => one.managerIds.includes(call.member.id))
  // For the head of a branch, the personal parts stay out of both the remainder and the answer.
  // For others, 3600 expected, 0 new, 15000 from sales and 2100 adjusted, less 5000 spent, leave
  // 15700.
  const personal = headsBranch ? [] : [feeExpect, feeNew]
  const remainder = minus(plus(...personal, bossSaleAmount, feeAdjust), feeSubtract)
  // The filter comes after the figures, so it narrows the list alone. The adjustment type has no
  // expense field and falls back to `feeAdjust`; movements with 0 in the chosen field drop out.
  const found = movements.filter(one => !type || one[expenseFields[type - 1] ?? 'feeAdjust'])
  return {
    ...(headsBranch
      ? { companyGroup: 1, feeCompanyRemainder: remainder }
      : { companyGroup: 0, feeExpect, feeNew, feeRemainder: remainder }),
    bossSaleAmount,
    feeSubtract,
    feeAdjust,
    dataList: pageOf(found, page),
  }
})
