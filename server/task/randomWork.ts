import { expect } from 'vitest'
import * as api from '@/api/task'
import { cast } from '@server/core/cast'
import { inDays } from '@server/core/clock'
import type { Dice, RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { dateToConfirm, isUndecided, itemsOf, taskItems, tasks } from './records'
import { bodyWith } from './testing'

const people = [cast.serviceAdvisor, cast.stationManager, cast.supervisor].map(person)
const personWith = (id: number) => people.find(one => one.member.id === id)!

const someTask = ({ oneOf }: Dice) =>
  oneOf(tasks.all(one => Boolean(personWith(one.supervisor[0]) && personWith(one.createdBy))).slice(-8))

function randomBody({ oneOf, upTo, isLucky }: Dice, parentId: string) {
  const [missionLeader, supervisor, mainOwner] = [1, 2, 3].map(() => oneOf(people).member)
  return bodyWith(
    { missionLeader, supervisor, mainOwner },
    {
      confirmationDate: isLucky() ? 1 : 0,
      projectName: `任务${upTo(1000)}`,
      checkDate: inDays(upTo(9)),
      parentId,
    },
  )
}

const { confirmDate, close, changeDate, cancel, reopen } = api.imTypes

export const randomWork: RandomWork = {
  steps: {
    'hand out a task': dice =>
      dice.oneOf(people)(api.addTask, randomBody(dice, dice.isLucky() ? '' : String(someTask(dice).id))),
    'edit a task'(dice) {
      const { id: projectId, createdBy, parentId } = someTask(dice)
      return personWith(createdBy)(api.updateTask, { ...randomBody(dice, String(parentId ?? '')), projectId })
    },
    'ask for a change of a task': dice =>
      dice.oneOf(people)(api.addIm, {
        bizId: String(someTask(dice).id),
        bizType: 1,
        imType: dice.oneOf([close, changeDate, cancel, reopen]),
        delayDate: inDays(dice.upTo(9)),
        imContent: '客户改期',
        imStatus: 2,
        applyImContent: '',
      }),
    async 'star a task, or no longer'(dice) {
      const who = dice.oneOf(people)
      const projectId = String(someTask(dice).id)
      const isStarred = dice.isLucky()
      await who(isStarred ? api.createCollect : api.cancelCollect, { projectId })
      expect(tasks.get(projectId)!.starredBy.includes(who.member.id)).toBe(isStarred)
    },
    'decide about a task'(dice) {
      const { id, supervisor } = someTask(dice)
      const { id: imId } = dice.oneOf(itemsOf(id).filter(isUndecided))
      return personWith(supervisor[0])(api.approveIm, {
        imId,
        imContent: '',
        imStatus: dice.isLucky(0.7) ? 2 : 3,
      })
    },
  },

  todos: {
    任务: ({ appUrl = '' }, who) =>
      who(api.addIm, {
        bizId: appUrl.split('projectId=')[1],
        bizType: 1,
        imType: changeDate,
        delayDate: inDays(3),
        imContent: '负责人出差',
        imStatus: 2,
        applyImContent: '',
      }),
    任务审批({ appUrl = '' }, who) {
      const { id: imId } = itemsOf(Number(appUrl.split('projectId=')[1])).find(isUndecided)!
      return who(api.approveIm, { imId, imContent: '', imStatus: 2 })
    },
  },

  rules: {
    'nothing waits about a task that has ended but its opening again': () => () =>
      expect(
        taskItems.all(
          one => isUndecided(one) && one.imType !== reopen && Boolean(tasks.get(one.taskId)!.end),
        ),
      ).toEqual([]),
    'the date that is to be confirmed is the one of the task': () => () => {
      for (const { id, checkDate } of tasks.all())
        expect(dateToConfirm(id)?.delayDate ?? checkDate, `task ${id}`).toBe(checkDate)
      const dates = taskItems
        .all(one => isUndecided(one) && one.imType === confirmDate)
        .map(one => one.taskId)
      expect(new Set(dates).size).toBe(dates.length)
    },
  },
}
