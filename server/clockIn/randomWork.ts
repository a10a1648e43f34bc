/*
 * Plays random working days of travellers and station engineers, and states what must hold for the
 * stored records whatever has been played. A step draws a person and often one of his latest
 * records straight from the collections, but makes its changes through the app's API functions,
 * called as that person. The rules then read the same collections, so they judge what the server
 * has stored and not what it has answered.
 */
import { expect } from 'vitest'
import * as trip from '@/api/office/trip'
import * as station from '@/api/serviceStation/employeeManage'
import { waitingApprovals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { inDays, today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { stepsOf, tripDays, tripMatters, tripPlans, type Matter } from '@server/office/trip/records'
import { decideRandomly, type RandomWork } from '@server/randomWork'
import { clockSteps, days, matters } from '@server/serviceStation/employeeManage/records'
import { person } from '@server/testing'

const travellers = [cast.salesperson, cast.provinceManager].map(person)
const engineers = [cast.serviceAdvisor, cast.engineer].map(person)
/**
 * Takes the person first and returns a filter for a collection, so that a step draws only from his
 * own records.
 */
const isOf =
  ({ member }: (typeof travellers)[number]) =>
  (one: { memberId: number }) =>
    one.memberId === member.id

/**
 * `newClock` looks up the province of area 330106 as 330000, the city as 330100 and the district
 * by the whole code. It also refuses coordinates that are off the map.
 */
const spot = {
  area: '330106',
  longitude: 120.08,
  latitude: 30.32,
  address: '西园路18号',
  additionalAddress: '',
  picList: [demoPhoto('打卡')],
}
const work = {
  matterTypeId: 1,
  contactName: '张建军',
  contactPhone: '13857160021',
  extCode1: '恒远物流有限公司',
}
const onDay = (date: string) => ({ planStartTime: `${date} 09:00:00`, planEndTime: `${date} 11:00:00` })

export const randomWork: RandomWork = {
  steps: {
    async 'clock in on a day of travelling'(dice) {
      const who = dice.oneOf(travellers)
      // The clock-in needs the id of today's record as its `busiId`, so the day is opened first.
      // As this step can come up repeatedly, the rule about two records of a day depends on the
      // same record being returned.
      const { id: busiId } = await who(trip.initTripCalendar, { submitDate: today() })
      const signUpConfigId = dice.upTo(2)
      return who(trip.tripSignClock, { ...spot, signUpType: 'CALENDAR', busiId, signUpConfigId })
    },
    'plan a trip'(dice) {
      // One date serves as the plan's day and, through `onDay`, for its start and end, so the
      // three can't disagree.
      const planTime = inDays(dice.upTo(4) - 1)
      return dice.oneOf(travellers)(trip.saveTripPlan, {
        ...work,
        ...onDay(planTime),
        planTime,
        matterTypeName: '客户拜访',
        matterrSubTypeIdList: [11],
        autoConvertToMatter: dice.upTo(2) - 1,
        remarks: '商务洽谈',
        reminderType: '0',
        syncToFeishu: false,
      })
    },
    'turn a plan into a trip'(dice) {
      const who = dice.oneOf(travellers)
      // The draw is among his last four plans, and nothing leaves out those that have already
      // become a trip.
      const { id } = dice.oneOf(tripPlans.all(isOf(who)).slice(-4))
      return who(trip.convertTripPlanToWorkMatters, { id })
    },
    async 'add a matter to a trip'(dice) {
      const who = dice.oneOf(travellers)
      // The matter hangs on this day by `calendarId`, and the rule below wants both to belong to
      // the same member.
      const { id: calendarId } = await who(trip.initTripCalendar, { submitDate: today() })
      return who(trip.saveTripWorkMatters, {
        ...work,
        ...onDay(today()),
        calendarId,
        matterSubTypeIdList: [11],
        workBrief: '拜访',
        workSummary: '',
        workSummaryRemark: '',
      })
    },
    'clock in at a matter of a trip'(dice) {
      const who = dice.oneOf(travellers)
      const matter = dice.oneOf(tripMatters.all(isOf(who)).slice(-3))
      // The steps of a trip's matter depend on the matter, so they are asked of `stepsOf` and not
      // taken from a fixed list.
      const { id: signUpConfigId } = dice.oneOf(stepsOf(matter))
      return who(trip.tripSignClock, { ...spot, signUpType: 'MATTER', busiId: matter.id, signUpConfigId })
    },
    async 'end a matter of a trip'(dice) {
      const who = dice.oneOf(travellers)
      const matter = dice.oneOf(tripMatters.all(isOf(who)).slice(-3))
      const { id, clocks } = matter
      if (dice.isLucky(0.2)) return who(trip.abandonTripMatters, { id })
      // Makes up the missing clock-ins before the matter is submitted: with steps 1, 2 and 3 and a
      // clock-in at 1, it sends 2 and then 3.
      for (const { id: signUpConfigId } of stepsOf(matter))
        if (!clocks.some(one => one.signUpConfigId === signUpConfigId))
          await who(trip.tripSignClock, { ...spot, signUpType: 'MATTER', busiId: id, signUpConfigId })
      return who(trip.submitTripWorkMatters, { id, workSummary: '1', workSummaryRemark: '已报价' })
    },
    async 'clock in on a day at the station'(dice) {
      const who = dice.oneOf(engineers)
      const { id: busiId = 0 } = await who(station.initCalendar, {})
      const { id: signUpConfigId } = dice.oneOf(clockSteps.CALENDAR)
      return who(station.submitSignClock, { ...spot, signUpType: 'CALENDAR', busiId, signUpConfigId })
    },
    'clock in at a matter of the station'(dice) {
      const who = dice.oneOf(engineers)
      const { id: busiId } = dice.oneOf(matters.all(isOf(who)).slice(-3))
      const { id: signUpConfigId } = dice.oneOf(clockSteps.MATTER)
      return who(station.submitSignClock, { ...spot, signUpType: 'MATTER', busiId, signUpConfigId })
    },
    'apply for a forgotten clock-in'(dice) {
      const who = dice.oneOf(engineers)
      // The id and the date come from the same record, so the application names the day to which
      // it belongs. The time is drawn apart from the step, so a late step may get the morning
      // time.
      const { id: busiId, date } = dice.oneOf(days.all(isOf(who)).slice(-5))
      const { id: signUpConfigId } = dice.oneOf(clockSteps.CALENDAR)
      return who(station.submitCompensateCard, {
        ...spot,
        busiId,
        signUpConfigId,
        signUpType: 'CALENDAR',
        compensateDate: date,
        clockTime: `${date} ${dice.isLucky() ? '08:30' : '18:10'}:00`,
        reason: '手机没电',
      })
    },
    'decide on a forgotten clock-in': dice =>
      decideRandomly(dice.oneOf(waitingApprovals().filter(one => one.kind === '补卡申请')), dice),
  },

  rules: {
    'nobody has two records of a day, or two clock-ins at the same step': () => () => {
      // A set drops equal values: 3, 3 and 5 leave two of three, so something is repeated. It
      // compares objects by identity, which is why the member and the date are joined into a
      // string below.
      const isRepeated = (names: unknown[]) => new Set(names).size < names.length
      // Trips and station days are checked apart, so one member may have a record of each kind for
      // the same date.
      for (const all of [tripDays.all(), days.all()])
        expect(isRepeated(all.map(one => `${one.memberId} ${one.date}`))).toBe(false)
      const clocked = [...tripDays.all(), ...days.all(), ...tripMatters.all(), ...matters.all()]
      // Comparing the offending records with an empty list makes a failure show them.
      expect(clocked.filter(one => isRepeated(one.clocks.map(clock => clock.signUpConfigId)))).toEqual([])
    },
    'a matter is on a day of the same member, and submitted only after all clock-ins': () => () => {
      // A matter whose day doesn't exist is astray too, since undefined never equals its
      // `memberId`.
      const isAstray = (one: { calendarId: number; memberId: number }, all: typeof tripDays | typeof days) =>
        all.get(one.calendarId)?.memberId !== one.memberId
      expect(tripMatters.all(one => isAstray(one, tripDays))).toEqual([])
      expect(matters.all(one => isAstray(one, days))).toEqual([])
      // Counting is enough, as the rule above excludes two clock-ins at one step: three steps need
      // three clock-ins.
      const isEndedEarly = (one: Stored<Matter>) =>
        one.status === trip.tripStatus.submitted && one.clocks.length < stepsOf(one).length
      expect(tripMatters.all(isEndedEarly)).toEqual([])
    },
  },
}
