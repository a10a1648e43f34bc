/*
 * Drives remote support at random on behalf of the managers known to the tests. One step asks an
 * expert for help, the other takes an existing record one stage further, and a rule checks the
 * records that result.
 */
import * as api from '@/api/serviceStation/remoteSupport'
import { nowText } from '@server/core/clock'
import { expectEqual, type RandomWork } from '@server/randomWork'
import { managers } from '../testing'
import { collaborations } from './collaborations'
import { experts } from './experts'

const isOurs = ({ memberId }: { memberId: number }) => managers.some(({ member }) => member.id === memberId)

export const randomWork: RandomWork = {
  steps: {
    'ask an expert for help': dice =>
      dice.oneOf(managers)(api.createCollaboration, {
        assistMode: 1,
        assistType: 'B',
        assistTypeDesc: '',
        assistSecondType: 'B2',
        assistSecondTypeDesc: '',
        userId: dice.oneOf(experts).userId,
        fault: '高压报警',
        models: '',
        deviceNumber: '',
        serviceOrderNumber: '--',
      }),
    'go on with the call of an expert'(dice) {
      // Drawing from the last four records of these managers lets the same record come up again
      // and go through its stages.
      const { memberId, assistRecordNumber, userId, call, finishTime } = dice.oneOf(
        collaborations.all(isOurs).slice(-4),
      )
      const who = managers.find(({ member }) => member.id === memberId)!
      // The record's own state picks the stage: with no call yet the busy status is set, with no
      // finish time the call is reported, and after that the engineer is rated.
      if (!call) return who(api.modifyBusyStatus, { assistRecordNumber, serviceOrderNumber: '--', userId })
      if (!finishTime)
        return who(api.createCallRecoad, {
          assistRecordNumber,
          callState: dice.isLucky(0.7) ? 1 : 0,
          continuedDuration: dice.upTo(600),
          callerEndTime: nowText(),
          psConferenceId: '1',
        })
      return who(api.evaluationEngineer, {
        assistRecordNumber,
        opinionDesc: '',
        serviceAttitudeScore: 5,
        supportValidScore: 5,
      })
    },
  },

  rules: {
    'help that has ended came with a call': () => () => {
      // Records that are neither finished nor rated may still lack a call, so they are passed
      // over.
      for (const { assistNumber, call, finishTime, rating } of collaborations.all())
        if (finishTime || rating) expectEqual(Boolean(call), true, assistNumber)
    },
  },
}
