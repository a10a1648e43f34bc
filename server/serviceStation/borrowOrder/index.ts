import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import { stationManagers } from '@/api/audience'
import {
  DICT_TYPE,
  editableStatuses,
  holdingStatuses,
  loanDays,
  orderStatus,
  returnTypeNames,
  returnTypes,
  type Attachment,
  type Destination,
  type Figure,
} from '@/api/serviceStation/borrowOrder'
import { approvalKind, backdate, seedsWithRequests } from '@server/core/approvals'
import { now, nowText, timeAgo } from '@server/core/clock'
import { collection, type Collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { demoPhoto } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { members } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import { reviewerId } from '@server/stations/headquarters'
import { stations } from '@server/stations/stations'
import { demoBorrowers, demoBorrowId, demoBorrowings, type DemoBorrowing } from './cast'
import { availableIn, centralStoreId, heldBy, materials, moveStock } from '../stock'

const { draft, inApproval, rejected, withdrawn, discarded, lent, settled } = orderStatus

const stages = (...ends: [number, string][]): [number, string][] => [
  [draft, '草稿'],
  [inApproval, '审批中'],
  ...ends,
  [rejected, '已驳回'],
  [withdrawn, '已撤回'],
  [discarded, '已废弃'],
]
stationDictionaries.add({
  [DICT_TYPE.BORROW_STATUS]: stages([lent, '借用中'], [settled, '已核销']),
  [DICT_TYPE.RETURN_STATUS]: stages([settled, '已核销']),
  [DICT_TYPE.RETURN_TYPE]: returnTypeNames,
  [DICT_TYPE.INVENTORY_STATUS]: [
    [holdingStatuses.toReturn, '待归还'],
    [holdingStatuses.overdue, '已超期'],
    [holdingStatuses.settled, '已结清'],
  ],
})

/** What borrow orders and return orders have in common. */
export interface Order {
  orderNo: string
  orgId: number
  memberId: number
  status: number
  remark: string
  createTime: string
  submitTime?: string
  auditId?: number
}

export interface BorrowLine {
  materialId: number
  quantity: number
  /** Of one. */
  cents: number
}

export interface BorrowOrder extends Order, Destination {
  storeId: number
  contactPhone: string
  lines: BorrowLine[]
  deliverTime?: string
}

export interface ReturnOrder extends Order {
  borrowId: number
  type: number
  attachments: Attachment[]
  lines: { materialId: number; quantity: number; attachments: Attachment[] }[]
  settleTime?: string
  /** Of the sale or the repair that it comes from, and the id of what it stands for there. */
  bizNo?: string
  sourceId?: number
}

/** Answers with the function that asks the factory, which answers with the approval's id. */
function factoryApproval(
  name: string,
  page: string,
  orders: () => { update(id: number, changes: { status: number }): unknown },
  passed: (id: number) => void,
) {
  const kind = approvalKind<{ id: number }>(`${name}审批`, ({ data }, outcome) => {
    if (outcome === 'passed') passed(data.id)
    else orders().update(data.id, { status: orderStatus[outcome] })
  })
  return (
    { id, orderNo, memberId }: Pick<Stored<Order>, 'id' | 'orderNo' | 'memberId'>,
    applicantId = memberId,
  ): number =>
    kind.start({
      title: `${name} ${orderNo}`,
      applicant: members.get(applicantId)!,
      steps: { 厂家审批: [reviewerId()] },
      data: { id },
      appUrl: `/serviceStation/borrowOrder/${page}?id=${id}`,
    }).id
}

export const askToBorrow = factoryApproval('借件单', 'detail', () => borrowOrders, lend)
export const askToReturn = factoryApproval('核销单', 'returnDetail', () => returnOrders, settle)

export const borrowOrders = collection<BorrowOrder>('borrowings', (): BorrowOrder[] =>
  demoBorrowers.flatMap((borrower, place) =>
    Object.entries(demoBorrowings).map(([name, [status, days, parts]]) => {
      const { memberId, orgId, phone } = borrower
      const { provinceName, cityName, districtName, address } = stations.get(orgId)!
      const createTime = timeAgo(days, 'day')
      const head = {
        id: demoBorrowId(name as DemoBorrowing, borrower),
        orderNo: orderNumber('JJ', createTime),
        memberId,
      }
      return {
        ...head,
        orgId,
        status: orderStatus[status],
        storeId: centralStoreId,
        contactPhone: phone,
        province: provinceName,
        city: cityName,
        district: districtName,
        address: address.split(districtName)[1],
        remark: ['服务车常备件补充', '车队集中保养备件', '外出救援备件'][days % 3],
        createTime,
        submitTime: status === 'draft' ? undefined : createTime,
        deliverTime: orderStatus[status] >= lent ? createTime : undefined,
        auditId: status === 'inApproval' ? backdate(askToBorrow(head), createTime) : undefined,
        lines: Object.entries(parts).map(([id, quantity]) => ({
          materialId: Number(id),
          quantity: name === 'lent' ? quantity + place : quantity,
          cents: materials.get(id)!.cents,
        })),
      }
    }),
  ),
)

const demoReturns: [DemoBorrowing, type: number, status: number, days: number, materialId: number, number][] =
  [
    ['settled', returnTypes.givenBack, settled, 45, 9, 2],
    ['overdue', returnTypes.lost, settled, 20, 4, 1],
    ['lent', returnTypes.givenBack, settled, 2, 3, 2],
    ['lent', returnTypes.givenBack, inApproval, 1, 2, 1],
    ['overdue', returnTypes.givenBack, draft, 0, 6, 1],
  ]

export const returnOrders = collection<ReturnOrder>('returnOrders', (): ReturnOrder[] =>
  demoBorrowers.flatMap((borrower, place) =>
    demoReturns.map(([name, type, status, days, materialId, quantity], index) => {
      const { memberId, orgId } = borrower
      const createTime = timeAgo(days, 'day')
      const head = { id: 10 * (place + 1) + index, orderNo: orderNumber('HX', createTime), memberId }
      const isLost = type === returnTypes.lost
      const proof = (text: string) =>
        isLost ? [{ attachCode: 'attachment', attachUrlList: [demoPhoto(text)] }] : []
      return {
        ...head,
        orgId,
        borrowId: demoBorrowId(name, borrower),
        type,
        status,
        remark: isLost ? '运输途中外壳破损' : '维修未使用，原包装退回',
        createTime,
        submitTime: status === draft ? undefined : createTime,
        settleTime: status === settled ? createTime : undefined,
        auditId: status === inApproval ? backdate(askToReturn(head), createTime) : undefined,
        attachments: proof('OA报告'),
        lines: [{ materialId, quantity, attachments: proof('破损照片') }],
      }
    }),
  ),
)
seedsWithRequests.push(borrowOrders, returnOrders)
for (const orders of [borrowOrders, returnOrders] as Collection<Order>[])
  refusalsIn(orders, ({ status, auditId }) => status === rejected && auditId, stationManagers)

// What has become of borrowed parts

/** One part of one borrow order. */
export type Holding = { order: Stored<BorrowOrder>; line: BorrowLine }

export const deadlineOf = ({ deliverTime }: BorrowOrder) =>
  deliverTime && dayjs(deliverTime).add(loanDays, 'day').format('YYYY-MM-DD')

/** The parts of the orders that have been lent. */
export const holdingsOf = (orders: Stored<BorrowOrder>[]): Holding[] =>
  orders.flatMap(order => (order.deliverTime ? order.lines.map(line => ({ order, line })) : []))

/** The return orders that count for a holding, each with its quantity. */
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

/** What the return order `returnId` or the sale `saleId` holds counts as available. */
type Except = { returnId?: number; saleId?: number }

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
    remainingAmount: (remaining * line.cents) / 100,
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

/** The orders give in turn what they have of a part, until that is enough. */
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

export function checkStock({ storeId, lines }: BorrowOrder) {
  for (const { materialId, quantity } of lines) {
    const left = availableIn(storeId, materialId)
    refuseUnless(quantity <= left, `${materials.get(materialId)!.materialName}库存不足，仅剩${left}件`)
  }
}

/** The warehouse ships with the last approval. */
function lend(id: number): void {
  const order = borrowOrders.get(id)!
  checkStock(order)
  for (const { materialId, quantity } of order.lines) moveStock(order.storeId, materialId, -quantity)
  borrowOrders.update(id, { status: lent, deliverTime: nowText() })
}

function restate(borrowId: number) {
  const isOpen = holdingsOf([borrowOrders.get(borrowId)!]).some(holding => figuresOf(holding).remaining > 0)
  borrowOrders.update(borrowId, { status: isOpen ? lent : settled })
}

function settle(id: number): void {
  const { borrowId, type, lines } = returnOrders.update(id, { status: settled, settleTime: nowText() })
  if (type === returnTypes.givenBack)
    for (const line of lines) moveStock(borrowOrders.get(borrowId)!.storeId, line.materialId, line.quantity)
  restate(borrowId)
}

interface Use {
  /** Sold, fitted, or back from a sale: then the borrower holds the parts again. */
  type: number
  /** They give in this order. */
  borrowIds: number[]
  materialId: number
  quantity: number
  bizNo: string
  /** The id of the sale or of the repair's line. What that sale holds counts as available. */
  sourceId: number
}

/** Settles borrowed parts for a sale or a repair, without an approval. Refuses more than there are. */
export function settleBorrowed({ borrowIds, materialId, quantity, ...use }: Use) {
  let left = quantity
  for (const holding of holdingsOf(borrowIds.flatMap(id => borrowOrders.get(id) ?? []))) {
    if (holding.line.materialId !== materialId) continue
    const sales = returnsOf(holding).filter(
      one => one.sourceId === use.sourceId && [returnTypes.sold, returnTypes.saleReturned].includes(one.type),
    )
    const most =
      use.type === returnTypes.saleReturned
        ? sumBy(sales, one => one.quantity)
        : figuresOf(holding, { saleId: use.sourceId }).available
    const taken = Math.min(left, most)
    if (taken <= 0) continue
    left -= taken
    const { id: borrowId, orgId, memberId } = holding.order
    const { id } = returnOrders.insert({
      ...use,
      orderNo: orderNumber('HX'),
      borrowId,
      orgId,
      memberId,
      status: inApproval,
      remark: '',
      createTime: nowText(),
      submitTime: nowText(),
      attachments: [],
      lines: [{ materialId, quantity: taken, attachments: [] }],
    })
    settle(id)
  }
  refuseUnless(left === 0, '借件可用数量不足')
}

/** Takes back what `settleBorrowed` has done for a repair's line. */
export function unfitBorrowed(lineId: number) {
  for (const { id, borrowId } of returnOrders.all(
    one => one.type === returnTypes.fitted && one.sourceId === lineId,
  )) {
    returnOrders.update(id, { status: discarded })
    restate(borrowId)
  }
}
