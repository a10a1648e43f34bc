import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import {
  DICT_TYPE,
  editableStatuses,
  holdingStatuses,
  orderStatus,
  returnTypeNames,
  returnTypes,
  type Figure,
  type OrderStatus,
} from '@/api/serviceStation/borrowOrder'
import { approvalKind, backdate, seedsWithRequests } from '@server/core/approvals'
import { inDays, now, nowText } from '@server/core/clock'
import { collection, type Collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { members } from '@server/core/people'
import type { Call } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import { reviewerId } from '@server/stations/headquarters'
import { toYuan } from '../cents'
import { availableIn, heldBy, moveStock, refuseShortage } from '../stock'
import { demoBorrowOrders, demoReturnOrders } from './demo'
import { loanDays, type Order, type BorrowLine, type BorrowOrder, type ReturnOrder } from './kinds'

const { draft, inApproval, rejected, withdrawn, discarded, lent, settled } = orderStatus

/** The statuses of both kinds of orders, which differ in what comes after the approval. */
const statusRows = (...afterApproval: [number, string][]): [number, string][] => [
  [draft, '草稿'],
  [inApproval, '审批中'],
  ...afterApproval,
  [rejected, '已驳回'],
  [withdrawn, '已撤回'],
  [discarded, '已废弃'],
]
stationDictionaries.add({
  [DICT_TYPE.BORROW_STATUS]: statusRows([lent, '借用中'], [settled, '已核销']),
  [DICT_TYPE.RETURN_STATUS]: statusRows([settled, '已核销']),
  [DICT_TYPE.RETURN_TYPE]: returnTypeNames.entries(),
  [DICT_TYPE.INVENTORY_STATUS]: [
    [holdingStatuses.toReturn, '待归还'],
    [holdingStatuses.overdue, '已超期'],
    [holdingStatuses.settled, '已结清'],
  ],
})

/**
 * Declares an approval by the factory, and returns the function that asks for it and returns its id. `orders` is a
 * function, since the collection's demo data already needs the approval.
 */
function factoryApproval(
  name: string,
  page: string,
  orders: () => { update(id: number, changes: { status: OrderStatus }): unknown },
  passed: (id: number) => void,
) {
  const kind = approvalKind<{ id: number }>(`${name}审批`, ({ data }, outcome) => {
    if (outcome === 'passed') passed(data.id)
    else orders().update(data.id, { status: orderStatus[outcome] })
  })
  return ({ id, orderNo, memberId }: Pick<Stored<Order>, 'id' | 'orderNo' | 'memberId'>): number =>
    kind.start({
      title: `${name} ${orderNo}`,
      applicant: members.get(memberId)!,
      steps: { 厂家审批: [reviewerId()] },
      data: { id },
      appUrl: `/serviceStation/borrowOrder/${page}?id=${id}`,
    }).id
}

export const askToBorrow = factoryApproval('借件单', 'detail', () => borrowOrders, lend)
export const askToReturn = factoryApproval('核销单', 'returnDetail', () => returnOrders, settle)

/** Gives demo orders in approval their requests, which are as old as the orders. */
const withRequests = <Kind extends Order>(orders: Stored<Kind>[], ask: (order: Stored<Kind>) => number) =>
  orders.map(order =>
    order.status === inApproval ? { ...order, auditId: backdate(ask(order), order.createTime) } : order,
  )
export const borrowOrders = collection<BorrowOrder>('borrowings', () =>
  withRequests(demoBorrowOrders(), askToBorrow),
)
export const returnOrders = collection<ReturnOrder>('returnOrders', () =>
  withRequests(demoReturnOrders(), askToReturn),
)
seedsWithRequests.push(borrowOrders, returnOrders)
for (const orders of [borrowOrders, returnOrders] as Collection<Order>[])
  refusalsIn(orders, ({ status, auditId }) => status === rejected && auditId)

// The state of borrowed parts

/** One part of one borrow order. */
export type Holding = { order: Stored<BorrowOrder>; line: BorrowLine }

/** The day on which borrowed parts should be back at the latest. */
export const deadlineOf = ({ deliverTime }: BorrowOrder) => deliverTime && inDays(loanDays, deliverTime)

/** The parts of the orders that have been lent. */
export const holdingsOf = (orders: Stored<BorrowOrder>[]): Holding[] =>
  orders.flatMap(order => (order.deliverTime ? order.lines.map(line => ({ order, line })) : []))

/**
 * The return orders of a holding, also those that aren't approved yet, each with its quantity of the part. What a customer
 * gave back is negative.
 */
export const returnsOf = ({ order, line }: Holding) =>
  returnOrders
    .where('borrowId', order.id)
    .filter(one => one.status !== discarded)
    .flatMap(one =>
      one.lines
        .filter(({ materialId, quantity }) => materialId === line.materialId && quantity > 0)
        .map(({ quantity }) => ({
          ...one,
          quantity: one.type === returnTypes.saleReturned ? -quantity : quantity,
        })),
    )

/** A return order or a sale whose own parts count as available, since it is being changed. */
type Except = { returnId?: number; saleId?: number }

/** What has become of a holding's quantity. `available` is what the borrower can still return, sell or fit. */
export function figuresOf(holding: Holding, { returnId, saleId }: Except = {}) {
  const { order, line } = holding
  const returns = returnsOf(holding)
  const count = (matches: (one: Stored<ReturnOrder>) => boolean) =>
    sumBy(returns.filter(matches), one => one.quantity)
  const borrowed = order.deliverTime ? line.quantity : 0
  const lost = count(one => one.status === settled && one.type === returnTypes.lost)
  const returned = count(one => one.status === settled) - lost
  const returning = count(
    one => one.id !== returnId && [...editableStatuses, inApproval].includes(one.status),
  )
  const occupied = heldBy({ borrowId: order.id, materialId: line.materialId }, saleId)
  const remaining = borrowed - returned - lost
  return {
    borrowed,
    returned,
    lost,
    returning,
    occupied,
    remaining,
    remainingAmount: toYuan(remaining * line.cents),
    overdue: dayjs(now()).isAfter(deadlineOf(order), 'day') ? remaining : 0,
    available: remaining - returning - occupied,
  } satisfies Record<Figure | 'available', number>
}

/** How many of a part these borrow orders can still give. */
export const availableFrom = (orders: Stored<BorrowOrder>[], materialId: number, except?: Except) =>
  sumBy(
    holdingsOf(orders).filter(({ line }) => line.materialId === materialId),
    holding => figuresOf(holding, except).available,
  )

/** Divides a quantity of a part among borrow orders, which give what they have in turn. */
export function sharesFrom(
  orders: Stored<BorrowOrder>[],
  materialId: number,
  wanted: number,
  except?: Except,
) {
  let left = wanted
  return orders.flatMap(order => {
    const quantity = Math.min(left, availableFrom([order], materialId, except))
    left -= quantity
    return quantity > 0 ? { borrowId: order.id, quantity } : []
  })
}

/** The caller's borrow orders from which a repair can take this part. */
export const borrowOrdersWith = (materialId: number, { member }: Call) =>
  borrowOrders.where('memberId', member.id).filter(order => availableFrom([order], materialId) > 0)

// Lending and settling

export function refuseShortages({ storeId, lines }: BorrowOrder) {
  for (const { materialId, quantity } of lines)
    refuseShortage(materialId, quantity, availableIn(storeId, materialId))
}

/** Lends the parts when the last approval has passed, since the warehouse ships them then. */
function lend(id: number): void {
  const order = borrowOrders.get(id)!
  refuseShortages(order)
  for (const { materialId, quantity } of order.lines) moveStock(order.storeId, materialId, -quantity)
  borrowOrders.update(id, { status: lent, deliverTime: nowText() })
}

/** Sets a borrow order's status: it is lent until the borrower has nothing of it any more. */
export function updateStatus(borrowId: number) {
  const isOpen = holdingsOf([borrowOrders.get(borrowId)!]).some(holding => figuresOf(holding).remaining > 0)
  borrowOrders.update(borrowId, { status: isOpen ? lent : settled })
}

/** Settles a return order: what was given back goes to the store that lent it. */
export function settle(id: number): void {
  const { borrowId, type, lines } = returnOrders.update(id, { status: settled, settleTime: nowText() })
  if (type === returnTypes.givenBack)
    for (const line of lines) moveStock(borrowOrders.get(borrowId)!.storeId, line.materialId, line.quantity)
  updateStatus(borrowId)
}
