/*
 * Random steps and a standing rule for position reporting and push registration, played by three
 * people of the cast. One step switches reporting on, sends a place with the key it got and reads
 * the day's summary back. The other signs people in on a few shared phones, which puts the rule
 * about push messages to the test.
 */
import dayjs from 'dayjs'
import { expect } from 'vitest'
import { authPushCid } from '@/api/login'
import * as positions from '@/api/positionReports'
import { cast } from '@server/core/cast'
import { now, timeText } from '@server/core/clock'
import { pushDevices } from '@server/core/push'
import type { RandomWork } from '@server/randomWork'
import { person } from '@server/testing'

const people = [cast.engineer, cast.serviceAdvisor, cast.salesperson].map(person)
const phone = { mac: '', deviceId: '1', deviceModel: 'P1', osType: 1, osVersion: '14', appVersion: '1' }

export const randomWork: RandomWork = {
  steps: {
    async 'report where one is'(dice) {
      const who = dice.oneOf(people)
      const { id: userId } = who.member
      const key = await who(positions.startLocationSwitch, { ...phone, type: 1, userId })
      const time = now()
      await who(positions.uploadLocation, { key, longitude: 120.08, latitude: 30.32, time })
      const last = await who(positions.getRealTimePosition, { type: 1, userId })
      // The day may have ended since, or the person may have reported again.
      if (dayjs(time).isSame(now(), 'day')) expect(last.time >= timeText(time), last.time).toBe(true)
      // The key travels in `userId`, where the server looks it up. Without luck, reporting stays
      // on until the same person's next start ends it.
      if (dice.isLucky()) return who(positions.stopLocationSwitch, { type: 1, userId: key })
    },
    'sign in on a phone that a colleague has used': dice =>
      dice.oneOf(people)(authPushCid, { cid: `phone-${dice.upTo(2)}`, platform: 'android' }),
  },

  rules: {
    'a phone gets the push messages of one person only': () => () => {
      // A set drops duplicates, so a phone registered twice makes it smaller than the list.
      const phones = pushDevices.all().map(one => one.cid)
      expect(new Set(phones).size).toBe(phones.length)
    },
  },
}
