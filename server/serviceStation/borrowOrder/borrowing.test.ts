/*
 * Tests borrowing from the first draft to the last settled part, mostly through the operations
 * that the client calls. Each person made from the cast is a function that calls an operation as
 * that member. Approvals are decided by `decideApproval`, and time moves by `setClock`. The
 * expected numbers come from the demo orders, above all the service advisor's `lent` and `overdue`
 * ones, so a change to those quantities changes results here.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import * as api from '@/api/serviceStation/borrowOrder'
import { getMyBorrowStatic } from '@/api/serviceStation/workbench'
import { cast } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { transaction } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { materials } from '../catalogue'
import { availableIn, centralStoreId } from '../stock'
import { demoBorrowId } from './cast'
import { loanDays } from './kinds'
import { settleBorrowed, undoFitting } from './settling'

const [lin, colleague, stranger, factory] = [
  cast.serviceAdvisor,
  cast.engineer,
  cast.socialEngineer,
  cast.headquarters,
].map(person)
const page = { pageNum: 1, pageSize: 50 }
const noOf = (id: number) => materials.get(id)!.materialNo
const inStore = (materialId: number) => availableIn(centralStoreId, materialId)
const statusOf = async (id: number) => (await lin(api.borrowOrderDetail, { id })).status

/**
 * Uses the demo draft as a template for a valid form; the empty id makes the operation create a
 * new order, unless `fields` brings an id. The price of 0.01 is there to be ignored, as the server
 * takes the store's price.
 */
async function borrow(quantity: number, fields: Partial<api.BorrowOrderForm> = {}) {
  const draft = await lin(api.borrowOrderDetail, { id: demoBorrowId('draft') })
  const materialItems = [{ materialNo: noOf(1), quantity, price: 0.01 }]
  return await lin(api.saveOrEditBorrowOrder, { ...draft, id: '', materialItems, ...fields })
}

const borrowId = demoBorrowId('lent')
/**
 * The last line is part 7, because the demo quantities are keyed by part number and such keys come
 * in ascending order. The first borrower holds 5 of it. With `returnId`, the quantities of that
 * return are not counted against the line.
 */
const lineOf = async (returnId?: number) =>
  (await lin(api.borrowOrderMaterialList, { borrowId, returnId, ...page })).list.at(-1)!
/**
 * Saves a draft return of part 7 and gives its id; nothing is settled before it is submitted and
 * approved.
 */
const giveBack = async (quantity: number, fields: Partial<api.ReturnOrderForm> = {}, who = lin) => {
  const materialItems = [{ materialNo: noOf(7), quantity, busiAttachDTOList: [] }]
  const form = { borrowId, type: '1', remark: '', busiAttachDTOList: [], materialItems, ...fields }
  return who(api.saveOrEditReturnOrder, form)
}

test('the last approval ships at the stock’s price, unless the stock is short', async () => {
  // The first order asks for the whole stock and the second for one more. Both can be saved and
  // submitted, since the stock is taken at the last approval.
  const [first, second] = [await borrow(inStore(1)), await borrow(1)]
  await lin(api.submitBorrowOrderApproval, { id: second })
  await lin(api.borrowAuditSubmit, { id: first })
  const { borrowNo } = await lin(api.borrowOrderDetail, { id: first })
  const { list, totalValue } = await lin(api.borrowOrderMaterialList, { borrowId: first, ...page })
  const waiting = () => todosOf(factory, borrowNo)
  // 45 is the store's price of the part, and not the 0.01 of the form.
  expect(totalValue).toBe(45 * list[0].borrowQuantity)
  expect(await waiting()).toMatchObject([{ appUrl: `/serviceStation/borrowOrder/detail?id=${first}` }])

  decideApproval(borrowNo)
  expect([await statusOf(first), inStore(1), await waiting()]).toEqual([150, 0, []])
  // This passes with an empty store because the check looks at the stock only while an order is in
  // approval.
  await factory(api.borrowBeforePassCheck, { borrowOrderId: first }) // the answer got lost, so the user taps again
  await refused(factory(api.borrowBeforePassCheck, { borrowOrderId: second }), /库存不足/)
  expect(() => decideApproval('借件单')).toThrow('库存不足')
  expect(await statusOf(second)).toBe(20)
})

test('only the creator handles an order, in the states that allow it', async () => {
  const id = demoBorrowId('waiting')
  // Those who may not see an order are told that it does not exist. The colleague below does see
  // it, and is refused for not being its creator.
  await refused(stranger(api.borrowOrderDetail, { id }), /不存在/)
  await refused(factory(api.borrowOrderDetail, { id: demoBorrowId('draft') }), /不存在/)
  await refused(colleague(api.withdrawBorrowOrder, { id }), /只有创建人/)
  await refused(borrow(1, { id }), /状态已变化/)
  await lin(api.borrowAuditWithdraw, { id })
  // An order may be saved without parts once it is withdrawn; the parts are demanded when it is
  // submitted.
  await borrow(1, { id, materialItems: [] })
  await refused(lin(api.submitBorrowOrderApproval, { id }), /请添加借件配件/)
  await lin(api.borrowCancel, { id })
  expect(await statusOf(id)).toBe(90)
  await refused(borrow(1.5), /正整数/)
  await refused(borrow(1, { supplierWarehouseId: 111 }), /请选择供应商仓库/)
  await refused(borrow(1, { address: '' }), /请输入详细地址/)
})

test('a refused order waits for its creator until he submits it again, or gives it up', async () => {
  const ids = [await borrow(1), await borrow(1)]
  const waiting = async () => (await todosOf(lin, '借件单')).map(one => one.appUrl)
  // Each order is refused once. Then the first is submitted again and the second discarded, and
  // either step must clear the creator's to-do list before the next round begins.
  for (const id of ids) {
    await lin(api.submitBorrowOrderApproval, { id })
    expect(await waiting()).toEqual([])
    decideApproval('借件单', 'reject')
    expect(await waiting()).toEqual([`/serviceStation/borrowOrder/detail?id=${id}`])
    await lin(id === ids[0] ? api.submitBorrowOrderApproval : api.borrowCancel, { id })
  }
  expect(await waiting()).toEqual([])
})

test('a draft holds its quantities, except against itself, and what cannot be settled is refused', async () => {
  const id = await giveBack(4)
  // Of 5 parts the draft holds 4, which leaves 1 for another return. Seen from the draft itself
  // all 5 are free, so it can be raised to 5 below.
  expect([(await lineOf()).availableQuantity, (await lineOf(id)).availableQuantity]).toEqual([1, 5])
  await refused(giveBack(2), /不能超过待核销数量/)
  await giveBack(5, { id })
  await lin(api.cancelReturnOrder, { id })
  expect((await lineOf()).availableQuantity).toBe(5)
  await refused(giveBack(1, { type: '2' }), /请上传OA报告/)
  await refused(giveBack(1, { type: '3' }), /请选择核销类型/)
  await refused(giveBack(1, {}, colleague), /本人/)
  await refused(giveBack(0, { borrowId: demoBorrowId('draft') }), /当前不能核销/)
  // The quantity is 0, so the refusal is about the part and not about how many are given back.
  const strange = { materialNo: noOf(1), quantity: 0, busiAttachDTOList: [] }
  await refused(giveBack(0, { materialItems: [strange] }), /不在该借件单中/)
  // A draft may be saved with a quantity of 0, but it cannot be submitted so.
  await refused(lin(api.submitReturnOrder, { id: await giveBack(0) }), /的核销数量/)
})

test.each([
  ['1', 2],
  ['2', 0],
])('a return of type %s brings %i of two parts back into stock', async (type, back) => {
  // Compared with the stock before, because only type 1 brings parts back. Both types lower what
  // is still to be returned from 5 to 3.
  const before = inStore(7)
  const busiAttachDTOList = [{ attachCode: 'attachment', attachUrlList: [demoPhoto('OA')] }]
  await lin(api.submitReturnOrder, { id: await giveBack(2, { type, busiAttachDTOList }) })
  decideApproval('核销单')
  expect([inStore(7) - before, (await lineOf()).toBeReturnQuantity]).toEqual([back, 3])
})

/**
 * Settles parts directly, as a repair or sale would, inside a transaction. It throws at once
 * instead of returning a promise, hence the plain `toThrow` below. `sourceId` tells one repair or
 * sale from another.
 */
const use = (type: number, quantity: number, sourceId = 1, from = borrowId, materialId = 7) =>
  transaction(() => settleBorrowed({ type, borrowIds: [from], materialId, quantity, bizNo: 'X', sourceId }))

test('repairs and sales settle borrowed parts without touching the stock', async () => {
  // Of 5 parts, 2 are fitted and 3 sold, so a further one is refused. Sale 1 took 3, so it cannot
  // give back 4. One returned by the sale and 2 from undoing the repair leave 3. Repair and sale
  // share the id 1, which shows that `undoFitting` leaves the sale alone.
  const before = inStore(7)
  use(api.returnTypes.fitted, 2)
  use(api.returnTypes.sold, 3)
  expect(() => use(api.returnTypes.sold, 1)).toThrow('不足')
  expect(() => use(api.returnTypes.saleReturned, 4)).toThrow('不足')
  expect(() => use(api.returnTypes.saleReturned, 1, 2)).toThrow('不足') // sale 2 took none
  use(api.returnTypes.saleReturned, 1)
  undoFitting(1)
  expect([(await lineOf()).toBeReturnQuantity, inStore(7)]).toEqual([3, before])
})

test('an order is settled when nothing of it remains, until one of its repairs gives a part back', async () => {
  const id = await borrow(2)
  await lin(api.submitBorrowOrderApproval, { id })
  decideApproval('借件单')
  const state = async () => {
    const { status, writeOffList } = await lin(api.borrowOrderDetail, { id })
    return [status, writeOffList.length]
  }
  const { lent, settled } = api.orderStatus
  // Two repairs take one part each, so that undoing the second reopens the order while the first
  // write-off stays.
  use(api.returnTypes.fitted, 1, 1, id, 1)
  expect(await state()).toEqual([lent, 1])
  use(api.returnTypes.fitted, 1, 2, id, 1)
  expect(await state()).toEqual([settled, 2])
  undoFitting(2)
  expect(await state()).toEqual([lent, 1])
})

test('overdue follows the clock, and any of the three keywords may match', async () => {
  const overdue = async () => (await lin(getMyBorrowStatic)).data!.notReturnOverdueDQuantity
  // The overdue order lent 3 and 2 parts, and 1 was settled as lost, which leaves 4. Its draft
  // return does not lower this.
  expect(await overdue()).toBe(4)
  // The `lent` order is 4 days old, so this puts it 2 days past the loan period. It lent 4, 6 and
  // 5 parts, of which 2 came back: 13, and with the 4 from before 17.
  setClock(
    dayjs(now())
      .add(loanDays - 2, 'day')
      .valueOf(),
  )
  expect(await overdue()).toBe(17)
  // The borrower's name stands in all three fields, and matches only as a name. The row is found
  // because one match is enough.
  const [materialNo, materialName, borrowerName] = Array(3).fill('林晓航')
  const query = { materialNo, materialName, borrowerName, statusList: [], onlyQueryOverdue: '1', ...page }
  const { list } = await lin(api.inventoryList, query)
  expect(list).toMatchObject([{ borrowerName, pendingReturnQuantity: 17 }])
  expect(list[0].materialList).toHaveLength(5)
})

test('what was borrowed last stands first, whichever part it is and whenever it was ordered', async () => {
  const other = [{ materialNo: noOf(2), quantity: 1, price: 0.01 }]
  const orders = [await borrow(1), await borrow(1, { materialItems: other })]
  for (const id of orders) await lin(api.borrowAuditSubmit, { id })
  // Approving in reverse, a day apart, makes the order of delivery differ from the order of
  // creation.
  for (const id of orders.toReversed()) {
    setClock(dayjs(now()).add(1, 'day').valueOf())
    decideApproval((await lin(api.borrowOrderDetail, { id })).borrowNo)
  }
  const { list } = await lin(api.myBorrowList, { statusList: [], ...page })
  const days = list.map(part => part.borrowItems[0].borrowDate)
  // Without at least two different days, the comparison of the sorted list would prove nothing.
  expect(new Set(days).size).toBeGreaterThan(1)
  expect(days).toEqual(days.toSorted().toReversed())
})

test('what is borrowed is listed by the day on which it was, and not by that of its order', async () => {
  const [ordered, delivered] = [0, 2].map(days => dayjs(now()).add(days, 'day').format('YYYY-MM-DD'))
  const id = await borrow(1)
  await lin(api.borrowAuditSubmit, { id })
  const { borrowNo } = await lin(api.borrowOrderDetail, { id })
  setClock(dayjs(delivered).hour(10).valueOf())
  decideApproval(borrowNo)
  const isListedOn = async (day: string) => {
    const period = { borrowStartTime: day, borrowEndTime: day }
    const { list } = await lin(api.myBorrowList, { ...period, statusList: [], ...page })
    return list.some(part => part.borrowItems.some(item => item.borrowNo === borrowNo))
  }
  // Ordered today and delivered two days later, the order must show up under the second day only.
  expect([await isListedOn(ordered), await isListedOn(delivered)]).toEqual([false, true])
  const period = { borrowStartTime: delivered, borrowEndTime: delivered }
  const { list } = await lin(api.inventoryList, { ...period, statusList: [], ...page })
  const orders = list.flatMap(one => one.materialList.flatMap(part => part.borrowOrderList))
  expect(orders).toMatchObject([{ borrowNo, borrowTime: expect.stringContaining(delivered) }])
})
