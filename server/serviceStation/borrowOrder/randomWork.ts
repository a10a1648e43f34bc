/*
 * Plays borrow orders and return orders through random API calls made as managers, and states what
 * must hold while that happens. The steps create, submit, withdraw and discard orders, and they
 * start from orders that already exist, so the collections need some at the outset. The reads
 * compare totals that the API reports in two places for the same loans. The rules read the
 * collections directly: they list the changes of status that each kind of order may go through and
 * check the quantities.
 */
import { pick } from 'es-toolkit'
import { expect } from 'vitest'
import * as api from '@/api/serviceStation/borrowOrder'
import { getMyBorrowStatic } from '@/api/serviceStation/workbench'
import { sumOf } from '@/utils/money'
import type { Collection } from '@server/core/database'
import { requestIn, waitsWhileAsked, ways, type Dice, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { materials } from '../catalogue'
import { centralStoreId } from '../stock'
import { managers, someParts } from '../testing'
import { borrowOrders, figuresOf, holdingsOf, returnOrders } from '.'
import type { Order } from './kinds'

/**
 * Keeps the random work to the managers' own orders, so demo orders of other members are neither
 * drawn by `someOf` nor checked for double promises.
 */
const isManagers = ({ memberId }: { memberId: number }) => managers.some(one => one.member.id === memberId)

const { draft, inApproval, rejected, withdrawn, discarded, lent, settled } = api.orderStatus
/**
 * Draws from the last six matches only, so that the work stays with a few orders and takes them
 * through several statuses. Of ten matching orders, the first four can't be drawn.
 */
const someOf = <Kind extends Order>(orders: Collection<Kind>, { oneOf }: Dice, statuses: number[]) =>
  oneOf(orders.all(one => isManagers(one) && statuses.includes(one.status)).slice(-6))
/** The statuses that may follow each status of an order. */
const sent = { [inApproval]: [rejected, withdrawn, lent, settled] }
/**
 * Both rules at the end spread this table, since loans and returns can be submitted or discarded
 * from the same three statuses. What follows a settled order differs, so each rule adds that
 * itself.
 */
const open = {
  [draft]: [inApproval, discarded],
  [rejected]: [inApproval, discarded],
  [withdrawn]: [inApproval, discarded],
}

export const randomWork: RandomWork = {
  steps: {
    async 'borrow parts'(dice) {
      const who = dice.oneOf(managers)
      // Lends its address and contact to the new order, so each manager must already have a borrow
      // order.
      const [example] = borrowOrders.all(one => one.memberId === who.member.id)
      // An edit may hit the order of another manager, since `someOf` draws from the orders of them
      // all.
      const id = await who(api.saveOrEditBorrowOrder, {
        id: dice.isLucky(0.3) ? someOf(borrowOrders, dice, api.editableStatuses).id : undefined,
        ...pick(example, ['province', 'city', 'district', 'address', 'contactPhone', 'remark']),
        supplierWarehouseId: centralStoreId,
        materialItems: [someParts(dice)],
      })
      // The orders that aren't submitted here stay editable, which gives later edits and discards
      // something to draw.
      if (dice.isLucky(0.8))
        return who(dice.oneOf([api.submitBorrowOrderApproval, api.borrowAuditSubmit]), { id })
    },
    'withdraw a borrow order, or discard it'(dice) {
      const { id, status, memberId } = someOf(borrowOrders, dice, [inApproval, ...api.editableStatuses])
      const withdraw = dice.oneOf([api.withdrawBorrowOrder, api.borrowAuditWithdraw])
      // Only an order in approval has a request to withdraw. The other statuses drawn above are
      // editable ones, which are discarded instead.
      const act = status === inApproval ? withdraw : api.borrowCancel
      // Acts as the member who owns the order. Deleting is tried for drafts only.
      return person({ memberId })(status === draft && dice.isLucky() ? api.deleteBorrowOrder : act, { id })
    },
    async 'give borrowed parts back'(dice) {
      const who = dice.oneOf(managers)
      // Draws from all the manager's loans, whatever their status. Saving refuses the return if
      // the loan isn't lent at the moment, or if the quantity drawn below is more than what is
      // available.
      const { id: borrowId, lines } = dice.oneOf(borrowOrders.all(one => one.memberId === who.member.id))
      const { materialNo } = materials.get(dice.oneOf(lines).materialId)!
      const id = await who(api.saveOrEditReturnOrder, {
        id: dice.isLucky(0.3) ? someOf(returnOrders, dice, api.editableStatuses).id : undefined,
        borrowId,
        type: String(api.returnTypes.givenBack),
        remark: '',
        busiAttachDTOList: [],
        materialItems: [{ materialNo, quantity: dice.upTo(3), busiAttachDTOList: [] }],
      })
      if (dice.isLucky(0.8)) return who(api.submitReturnOrder, { id })
    },
    'withdraw a return order, or discard it'(dice) {
      const { id, status, memberId } = someOf(returnOrders, dice, [inApproval, ...api.editableStatuses])
      return person({ memberId })(status === inApproval ? api.withdrawReturnOrder : api.cancelReturnOrder, {
        id,
      })
    },
  },

  reads: {
    async 'read what a loan is worth'(dice) {
      const who = dice.oneOf(managers)
      const { id } = dice.oneOf(borrowOrders.all(one => one.memberId === who.member.id))
      // One large page, since the sums below must cover all the lines and not just the first page.
      const { list, totalValue } = await who(api.borrowOrderMaterialList, {
        borrowId: id,
        pageNum: 1,
        pageSize: 999,
      })
      const order = await who(api.borrowOrderDetail, { id })
      // The loan's total must equal the sum over its lines, and the amounts of its single
      // write-offs must add up to what the lines show as written off. The order number names the
      // loan when the comparison fails.
      expect([totalValue, sumOf(order.writeOffList, one => one.writeOffAmount)], order.borrowNo).toEqual([
        sumOf(list, one => one.borrowAmount),
        sumOf(list, one => one.writtenOffAmount),
      ])
    },
    async 'read what one has borrowed'(dice) {
      const who = dice.oneOf(managers)
      const { data } = await who(getMyBorrowStatic)
      const { list } = await who(api.myBorrowList, { statusList: [], pageNum: 1, pageSize: 999 })
      const names = api.myBorrowNames
      expect(data).toMatchObject({
        toBeReturnQuantity: sumOf(list, one => one[names.remaining]),
        returningQuantity: sumOf(list, one => one[names.returning]),
        notReturnOverdueDQuantity: sumOf(list, one => one[names.overdue]),
      })
    },
  },

  todos: {
    借件单审批: ({ bizNo }, who) =>
      who(api.borrowCancel, { id: borrowOrders.only({ auditId: requestIn(bizNo) }).id }),
    核销单审批: ({ bizNo }, who) =>
      who(api.cancelReturnOrder, { id: returnOrders.only({ auditId: requestIn(bizNo) }).id }),
  },

  rules: {
    'a loan goes its way': ways(borrowOrders, 'status', {
      ...open,
      ...sent,
      [lent]: [settled],
      [settled]: [lent],
    }),
    'what is given back goes its way': ways(returnOrders, 'status', {
      ...open,
      ...sent,
      [settled]: [discarded],
    }),
    'a loan is in approval while its request waits': waitsWhileAsked(
      borrowOrders,
      'auditId',
      one => one.status === inApproval,
    ),
    'what is given back is in approval while its request waits': waitsWhileAsked(
      returnOrders,
      'auditId',
      one => one.status === inApproval,
    ),
    'nothing that was borrowed is promised twice': () => () => {
      // Returns that aren't approved yet and parts held by sales count as promised. With 5 lent, 1
      // returned, 2 in a return order in approval and 1 held by a sale, 1 is available. A result
      // below zero would mean that the same piece was promised twice.
      for (const holding of holdingsOf(borrowOrders.all(isManagers)))
        expect(figuresOf(holding).available, holding.order.orderNo).toBeGreaterThanOrEqual(0)
    },
  },
}
