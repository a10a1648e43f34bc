/*
 * Moves truck bodies through their statuses at random and checks that the records and their
 * approval requests agree. The steps and the to-do handler choose a body by its status and call
 * the marketing API as a demo person. The rules then read bodies and approvals side by side: which
 * status may follow which, where each request waits, and which verdicts a body needs from
 * collection on. All of this leans on the numbers in `api.bodyStatuses`, including their order.
 */
import { omit } from 'es-toolkit'
import { expect } from 'vitest'
import * as api from '@/api/marketing/van'
import { currentStep, openTasks } from '@server/core/approvalFlow'
import { approvals, waitingApprovals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { ways, type Dice, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { trucks } from '@server/trucks/trucks'
import { bodies, kinds, stepStatuses, type TruckBody } from './records'

const dealers = [cast.serviceAdvisor, cast.stationManager, cast.namesake].map(person)
const { returned, review, production, photos, photoReview, photoRecheck, collection, collected } =
  api.bodyStatuses

const withPhotos = (one: TruckBody, photo: string) => ({
  ...one,
  ...Object.fromEntries(api.truckPhotoFields.map(field => [field, demoPhoto(photo)])),
})
/**
 * A returned body is sent again with its stored data. In any other status every photo field gets
 * the same demo photo, so callers pass bodies that are returned or wait for photos.
 */
const resubmitOrSendPhotos = (one: Stored<TruckBody>, who: ReturnType<typeof person>, photo = '上装') =>
  one.flowOneStatus === returned ? who(api.resubmit, one) : who(api.subPhoto, withPhotos(one, photo))

/**
 * Looks no further than the last six matches in the collection's order.
 */
const someBody = ({ oneOf }: Dice, ...statuses: number[]) =>
  oneOf(bodies.all(one => statuses.includes(one.flowOneStatus)).slice(-6))

export const randomWork: RandomWork = {
  steps: {
    'apply for a truck body': dice =>
      dice.oneOf(dealers)(api.postApply, {
        ...omit(dice.oneOf(bodies.all()), ['id', 'flowOneId', 'flowTwoId']),
        vin: dice.oneOf(trucks.all()).vin,
      }),
    'go on with a truck body': dice =>
      resubmitOrSendPhotos(someBody(dice, returned, photos), dice.oneOf(dealers), `上装${dice.upTo(9)}`),
    'refuse photos of a truck body'(dice) {
      // Both photo statuses wait in the second request, so the person who refuses is taken from
      // the open tasks of `flowTwoId`.
      const { id, flowTwoId } = someBody(dice, photoReview, photoRecheck)
      const { memberId } = dice.oneOf(openTasks(approvals.get(flowTwoId)!))
      // One photo gets verdict 2. The rule on good photos below accepts nothing but 1.
      const verdicts = { [api.verdictOf(dice.oneOf(api.truckPhotoFields))]: 2 }
      return person({ memberId })(api.rejectPhoto, { id, ...verdicts, remark: '' })
    },
  },

  rules: {
    'a truck body goes its way': ways(bodies, 'flowOneStatus', {
      [returned]: [review],
      [review]: [production, returned],
      [production]: [photos, returned, review],
      [photos]: [photoReview, photoRecheck],
      [photoReview]: [photoRecheck, photos],
      [photoRecheck]: [collection, photos, photoReview],
      [collection]: [collected],
    }),
    'a truck body stands where its request waits, and has no other': () => () => {
      const waiting = waitingApprovals().filter(one => Object.values(kinds).includes(one.kind))
      const asked = bodies.all(one => Object.values(stepStatuses).includes(one.flowOneStatus))
      expect(waiting.length).toBe(asked.length)
      for (const { id, flowOneId, flowTwoId, flowOneStatus } of asked) {
        // Review and production are numbered below `photos` and wait in the first request, the two
        // photo checks above it in the second. Renumbering the statuses would break this choice.
        const approval = approvals.get(flowOneStatus < photos ? flowOneId : flowTwoId)!
        expect(stepStatuses[currentStep(approval)?.name ?? ''], `${id}`).toBe(flowOneStatus)
      }
    },
    'a truck body has passed with good photos only': () => () => {
      const isBad = (one: TruckBody) => api.truckPhotoFields.some(photo => one[api.verdictOf(photo)] !== 1)
      expect(bodies.all(one => one.flowOneStatus >= collection && isBad(one))).toEqual([])
    },
  },

  todos: {
    上装管理: ({ bizNo }, who) => resubmitOrSendPhotos(bodies.get(bizNo.slice(2))!, who),
  },
}
