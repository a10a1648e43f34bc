/*
 * Exercises service applications at random and checks them. The steps act through the served calls
 * as a station manager or as the holder of an open task, so that permissions and refusals are in
 * play too. The rules read the collections directly and compare statuses with the allowed ways,
 * with the state of the requests and with the orders behind them.
 */
import { expect } from 'vitest'
import * as api from '@/api/serviceStation/serviceApply'
import { openTasks } from '@server/core/approvalFlow'
import { approvals } from '@server/core/approvals'
import { members } from '@server/core/people'
import { requestIn, waitsWhileAsked, ways, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { serviceOrders } from '../serviceOrder'
import { managerOf } from '../testing'
import { applications } from './records'

const { saved, inReview, rejected, passed, cancelled } = api.applyStates
const { agree: agreed, reject, transfer, countersign } = api.outcomes

export const randomWork: RandomWork = {
  steps: {
    async 'apply for an outing, or withdraw or cancel that'(dice) {
      const { id: workOrderId, orgId } = dice.oneOf(serviceOrders.all())
      const who = managerOf(orgId)
      // An order can have applications of both kinds; the first one found is used. In review it is
      // withdrawn, otherwise it is cancelled one time in five or else saved again and submitted.
      const [known] = applications.where('workOrderId', workOrderId)
      if (known?.orderStatus === inReview) return who(api.applyReturn, { id: known.id, reason: '有误' })
      if (known && dice.isLucky(0.2)) return who(api.applyCancel, { id: known.id, reason: '客户取消' })
      // The same call creates or updates, depending on whether an application is known. The
      // submission needs the id it returns, so it has to wait for the save.
      const id = await who(api.newSaveApply, {
        type: known ? api.saveTypes.update : api.saveTypes.create,
        id: known?.id,
        workOrderId,
        workerDepartAddress: '服务站',
        mileage: String(dice.upTo(40)),
        reason: '车辆抛锚',
      })
      return who(api.applySubmit, { id })
    },
    "enter an order's costs into its application"(dice) {
      const { id, orgId } = dice.oneOf(applications.all(one => api.isDraft(one.orderStatus)))
      return managerOf(orgId)(api.replaceBySettle, { id })
    },
    'decide an application on its page'(dice) {
      const { id: assessId, approvalId } = dice.oneOf(applications.all(one => one.orderStatus === inReview))
      // The decision is made by the holder of an open task, as anybody else has no right to it.
      const { memberId } = dice.oneOf(openTasks(approvals.get(approvalId)!))
      const colleagues = members.where('orgId', members.get(memberId)!.orgId)
      const { userId, name: userName } = dice.oneOf(colleagues)
      // People are sent along with every decision, since the server picks those the operation
      // needs. Agreeing stands twice in the list and so comes up in two of five draws.
      return person({ memberId })(api.applyApproval, {
        assessId,
        processStatus: dice.oneOf([agreed, agreed, reject, transfer, countersign]),
        remark: '已核实',
        processRemark: 0,
        rejectNode: null,
        rejectNodeAcceptJumpBack: false,
        claimUsers: [{ userId, userName }],
        delegateUser: { userId, userName },
      })
    },
  },

  todos: {
    服务申请: ({ bizNo }, who) =>
      who(api.applyCancel, {
        id: applications.only({ approvalId: requestIn(bizNo) }).id,
        reason: '客户取消',
      }),
  },

  rules: {
    'an application goes its way, and none waits for an order that was given up': () => {
      // Lists what may follow each status. Review can lead straight to cancelled because giving up
      // an order ends the request and cancels in one go. Passed and cancelled have no entry, as
      // nothing follows them.
      const check = ways(applications, 'orderStatus', {
        [saved]: [inReview, cancelled],
        [inReview]: [passed, rejected, saved, cancelled],
        [rejected]: [inReview, saved, cancelled],
      })()
      return () => {
        check()
        const isGivenUp = ({ workOrderId }: { workOrderId: number }) =>
          serviceOrders.get(workOrderId)!.status === 'ABNORMAL_FINISH'
        // Comparing with an empty list makes a failure show the applications concerned.
        expect(applications.all(one => one.orderStatus === inReview && isGivenUp(one))).toEqual([])
      }
    },
    'an application is in review while its request waits': waitsWhileAsked(
      applications,
      'approvalId',
      one => one.orderStatus === inReview,
    ),
  },
}
