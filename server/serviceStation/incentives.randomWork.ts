/*
 * Lets station managers report at random whether an incentive has arrived, and settles the to-do
 * about one by confirming its receipt.
 */
import { encourageOrderList, evaluateModify, incentiveStatuses } from '@/api/serviceStation/incentive'
import type { RandomWork } from '@server/randomWork'
import { managers } from './testing'

const firstPage = { pageNum: 1, pageSize: 20 }

export const randomWork: RandomWork = {
  steps: {
    async 'say whether an incentive has arrived'(dice) {
      const who = dice.oneOf(managers)
      const inspireStatus = dice.oneOf([incentiveStatuses.received, incentiveStatuses.notReceived])
      const { list } = await who(encourageOrderList, { workOrderNo: '', inspireStatus: '', ...firstPage })
      // The whole listed record is sent back with only its status replaced. It may already be
      // received, which the server's steps refuse.
      return who(evaluateModify, { ...dice.oneOf(list), inspireStatus })
    },
  },

  todos: {
    async 评价激励({ bizNo: workOrderNo }, who) {
      const paid = { workOrderNo, inspireStatus: incentiveStatuses.paid, ...firstPage }
      // Filtering by paid leaves out incentives of this order that are already answered.
      const { list } = await who(encourageOrderList, paid)
      return who(evaluateModify, { ...list[0], inspireStatus: incentiveStatuses.received })
    },
  },
}
