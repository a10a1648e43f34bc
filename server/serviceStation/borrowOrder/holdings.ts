/*
 * Answers what is borrowed and still out, by part, by borrower or for a single sale. A holding is
 * one line of a borrow order together with that order, and `figuresOf` gives its quantities and
 * amounts. The lists take sorted holdings, filter them with `fits`, group them and add them up
 * with `totals`. Filtering comes before grouping, so the sums cover just the holdings that match
 * the query.
 */
import { groupBy, orderBy, sumBy, uniq } from 'es-toolkit'
import { homeStations, serviceReaders, signedIn } from '@/api/audience'
import * as api from '@/api/serviceStation/borrowOrder'
import { getBorrowOrder } from '@/api/serviceStation/cost'
import { getMyBorrowStatic } from '@/api/serviceStation/workbench'
import { sumOf } from '@/utils/money'
import type { Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { finds, pageOf } from '@server/core/lists'
import { nameOf, organisations } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import {
  availableFrom,
  borrowOrders,
  borrowOrdersWith,
  deadlineOf,
  figuresOf,
  holdingsOf,
  returnsOf,
  type Holding,
} from '.'
import { partWithNo } from '../catalogue'
import { availableIn, storehouses } from '../stock'
import type { BorrowOrder } from './kinds'
import { isBetween, materialOf, seenBorrowings, valueIn } from './views'

const { BORROW_STATUS, RETURN_STATUS, RETURN_TYPE } = api.DICT_TYPE
/**
 * A code without an entry in the dictionary gives an empty text.
 */
const textOf = (type: string, code: number) => stationDictionaries.textOf(type, code) ?? ''
const storeOf = ({ order }: Holding) => storehouses.get(order.storeId)!.name

/** The sums over some holdings, under an operation's names. */
function totals<Name extends string>(holdings: Holding[], names: Record<api.Figure, Name>) {
  // `names` maps each figure to the field that an operation calls it by, so one function serves
  // answers with different field names.
  const figures = holdings.map(holding => figuresOf(holding))
  const sums = Object.entries(names).map(([figure, name]) => [
    name,
    sumOf(figures, one => one[figure as api.Figure]),
  ])
  return Object.fromEntries(sums) as Record<Name, number>
}

/** The holdings of some orders, the latest first. */
const sortedHoldings = (orders: Stored<BorrowOrder>[]) =>
  orderBy(holdingsOf(orders), [({ order }) => order.deliverTime, ({ order }) => order.id], ['desc', 'desc'])
/**
 * Goes by the member alone and reads the collection directly, whereas the inventory below goes
 * through `seenBorrowings`.
 */
const myHoldings = ({ member }: Call) => sortedHoldings(borrowOrders.where('memberId', member.id))

// The keys begin with a word: with bare numbers, the groups would be sorted by these.
const byPart = (holdings: Holding[]) =>
  Object.values(groupBy(holdings, ({ line }) => `part ${line.materialId}`))
const byBorrower = (holdings: Holding[]) =>
  Object.values(groupBy(holdings, ({ order }) => `member ${order.memberId}`))

const { toReturn, settled } = api.holdingStatuses
const fits = (query: api.HoldingQuery) => (holding: Holding) => {
  const { remaining, overdue } = figuresOf(holding)
  const { materialNo, materialName } = materialOf(holding.line)
  // A holding can have two statuses. With 2 of 5 parts left after the deadline it is both to
  // return and overdue, so a query for either finds it; with none left it is settled.
  const statuses = remaining ? [toReturn, ...(overdue ? [api.holdingStatuses.overdue] : [])] : [settled]
  // Blank keywords are dropped, and one match among the others is enough. If none is left, the
  // search lets every holding through.
  const searches = [
    [query.materialNo, materialNo],
    [query.materialName, materialName],
    [query.borrowerName, nameOf(holding.order.memberId)],
  ].filter(([keyword]) => keyword)
  return (
    (!searches.length || searches.some(([keyword, text]) => finds(keyword, text))) &&
    (!query.onlyQueryOverdue || remaining > 0) && // despite its name, not only overdue parts
    (!query.statusList.length || statuses.some(status => query.statusList.includes(status))) &&
    isBetween(holding.order.deliverTime!, query.borrowStartTime, query.borrowEndTime)
  )
}

/**
 * The latest return is the last settle time among the holding's returns. Unsettled returns add
 * nothing to the list, and without a settled one the field stays undefined. In the rows of the
 * inventory, the field of the same name holds the deadline instead.
 */
function itemOf(holding: Holding): api.MyBorrowItem {
  const { order, line } = holding
  const { overdue, remaining, remainingAmount } = figuresOf(holding)
  return {
    borrowId: order.id,
    borrowNo: order.orderNo,
    hasOverdue: overdue ? 1 : 0,
    borrowQuantity: line.quantity,
    borrowAmount: valueIn(line.quantity, line),
    notReturnQuantity: remaining,
    notReturnAmount: remainingAmount,
    borrowDate: order.deliverTime?.slice(0, 10),
    latestReturnTime: returnsOf(holding)
      .flatMap(one => one.settleTime ?? [])
      .sort()
      .at(-1),
  }
}

// A page counts parts and not orders, since the grouping is done before paging.
serve(api.myBorrowList, homeStations, (query, call) =>
  pageOf(byPart(myHoldings(call).filter(fits(query))), query, holdings => {
    // A group has at least one holding, and its holdings share the part, so the first can speak
    // for all of them.
    const { materialNo, materialName, categoryName, price, unit } = materialOf(holdings[0].line)
    return {
      ...totals(holdings, api.myBorrowNames),
      materialName,
      materialCode: materialNo,
      materialCategoryDesc: categoryName,
      supplierWarehouseName: uniq(holdings.map(storeOf)).join('、'),
      unitPrice: price,
      unit,
      borrowItems: holdings.map(itemOf),
    }
  }),
)

// Gives the caller's holdings of one part without the filters of the list above, so settled ones
// are included.
serve(api.myBorrowItemsList, homeStations, ({ materialNo }, call) =>
  myHoldings(call)
    .filter(({ line }) => materialOf(line).materialNo === materialNo)
    .map(itemOf),
)

/** A holding as a row under its part in the station's inventory. */
const inventoryOrder = (holding: Holding): api.InventoryOrder => ({
  ...totals([holding], api.inventoryNames),
  borrowNo: holding.order.orderNo,
  statusName: textOf(BORROW_STATUS, holding.order.status),
  supplierWarehouseName: storeOf(holding),
  borrowTime: holding.order.deliverTime!,
  latestReturnTime: deadlineOf(holding.order),
  deliverTime: holding.order.deliverTime,
  notReturnOverdueDQuantity: figuresOf(holding).overdue,
  returnOrderList: returnsOf(holding).map(one => ({
    returnOrderId: one.id,
    returnNo: one.orderNo,
    statusName: textOf(RETURN_STATUS, one.status),
    bizNo: one.bizNo,
    returnTypeName: textOf(RETURN_TYPE, one.type),
    returnRemark: one.remark,
    returnTime: one.settleTime,
    returnQuantity: one.quantity,
    returnAmount: valueIn(one.quantity, holding.line),
  })),
})

serve(api.inventoryList, serviceReaders, (query, call) => {
  // Covers the orders that the caller may see, and not just his own. The groups keep the order of
  // the sorted holdings, so the borrower with the latest delivery stands first, and within him the
  // part delivered last.
  const found = sortedHoldings(seenBorrowings(call).all()).filter(fits(query))
  return pageOf(byBorrower(found), query, holdings => ({
    ...totals(holdings, api.inventoryNames),
    borrowerName: nameOf(holdings[0].order.memberId),
    franchiseeName: organisations.get(holdings[0].order.orgId)!.name,
    materialList: byPart(holdings).map(ofPart => ({
      ...materialOf(ofPart[0].line),
      ...totals(ofPart, api.inventoryNames),
      borrowOrderList: ofPart.map(inventoryOrder),
    })),
  }))
})

serve(getMyBorrowStatic, signedIn, (_, call) => {
  // The overdue amount adds 0 for a holding with nothing overdue, and otherwise its whole
  // remaining amount.
  const figures = myHoldings(call).map(holding => figuresOf(holding))
  return {
    data: {
      toBeReturnQuantity: sumBy(figures, one => one.remaining),
      returningQuantity: sumBy(figures, one => one.returning),
      notReturnOverdueDQuantity: sumBy(figures, one => one.overdue),
      notReturnOverdueAmount: sumOf(figures, one => one.overdue && one.remainingAmount),
    },
  }
})

// An unknown part number falls back to the id 0, so the answer is an empty list as long as no part
// has that id.
serve(getBorrowOrder, homeStations, ({ materialNo }, call) =>
  borrowOrdersWith(partWithNo(materialNo)?.id ?? 0, call).map(({ id, orderNo, storeId }) => ({
    id,
    orderNo,
    supplierStorehouseId: storeId,
  })),
)

/**
 * With 3 pieces there and 5 wanted the answer is insufficient, and with 5 there it is sufficient.
 * None at all is unavailable, even if 0 are wanted.
 */
function availabilityOf(available: number, wanted: number) {
  if (!available) return 'UNAVAILABLE'
  return available < wanted ? 'INSUFFICIENT' : 'SUFFICIENT'
}

// The form of a sale asks whether its parts are still there, in a store or in borrow orders.
serve(
  api.queryAvailableInventory,
  serviceReaders,
  ({ personalBorrowFlag, borrowIds = [], ...query }, call) => {
    // An absent, empty or non-numeric id becomes undefined, which stands for no sale.
    const saleId = Number(query.occupyOrderId) || undefined
    const store = storehouses.get(query.storehouseId)
    // A store is needed unless the parts come from borrow orders. The `store!` below relies on
    // this check.
    refuseUnless(personalBorrowFlag || store, '请先选择仓库')
    // Ids of orders that the caller may not see are dropped silently, so they add nothing to what
    // is available.
    const orders = seenBorrowings(call).all(order => borrowIds.includes(order.id))
    return {
      list: query.materials.map(({ materialNo, quantity }): api.Availability => {
        // Each question gets its answer in the same place of the list, even for an unknown part
        // number, which is looked up as id 0.
        const materialId = partWithNo(materialNo)?.id ?? 0
        const availableQuantity = personalBorrowFlag
          ? availableFrom(orders, materialId, { saleId })
          : availableIn(store!.id, materialId, saleId)
        const inventoryStatus = availabilityOf(availableQuantity, quantity)
        return { materialNo, availableQuantity, inventoryStatus }
      }),
    }
  },
)
