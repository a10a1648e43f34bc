import { expect } from 'vitest'
import {
  auditPass,
  auditReject,
  getEmployeeList,
  getRejectActivityList,
  initiatorWithdraw,
  postWfxAudit,
} from '@/api/workflow/audit'
import { openTasks } from '@server/core/approvalFlow'
import { waitingApprovals } from '@server/core/approvals'
import { isWorking, members } from '@server/core/people'
import type { Dice, RandomWork } from '@server/randomWork'
import { person } from '@server/testing'

/** A waiting request, and somebody who is asked. */
function someRequest({ oneOf }: Dice) {
  const request = oneOf(waitingApprovals())
  const { memberId, id: taskId } = oneOf(openTasks(request))
  return {
    who: person({ memberId }),
    decision: { instanceId: String(request.id), taskId, comment: '请协助' },
  }
}

export const randomWork: RandomWork = {
  steps: {
    async 'hand a request on, or ask a colleague to sign too'(dice) {
      const { who, decision } = someRequest(dice)
      const { list } = await who(getEmployeeList, { name: '', pageNum: 1, pageSize: 100 })
      return who(postWfxAudit, {
        ...decision,
        operation: dice.oneOf(['transfer', 'countersign'] as const),
        targetDomainAccount: dice.oneOf(list).domainAccount,
      })
    },
    'decide a request where its page has no list of steps'(dice) {
      const { who, decision } = someRequest(dice)
      return who(dice.isLucky(0.7) ? auditPass : auditReject, { id: decision.instanceId, remark: '' })
    },
    'take a request back'(dice) {
      const { id: auditId, applicantId: memberId } = dice.oneOf(waitingApprovals())
      return person({ memberId })(initiatorWithdraw, { auditId, remark: '' })
    },
    async 'send a request back a step'(dice) {
      const { who, decision } = someRequest(dice)
      const { data = [] } = (await who(getRejectActivityList, decision)) ?? {}
      return who(postWfxAudit, {
        ...decision,
        operation: 'reject',
        activityId: dice.oneOf(data).activityId,
        doJump: dice.isLucky() ? 0 : 2,
        targetDomainAccount: '',
      })
    },
  },

  rules: {
    'each request that waits is with somebody who works here, and not with who has asked': () => () => {
      for (const request of waitingApprovals()) {
        const applicant = members.get(request.applicantId)!
        const able = openTasks(request).filter(
          one => isWorking(members.get(one.memberId)!) && one.account !== applicant.domainAccount,
        )
        expect(able.length, request.title).toBeGreaterThan(0)
      }
    },
  },
}
