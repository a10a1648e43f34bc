import { areaList } from '@vant/area-data'
import dayjs from 'dayjs'
import { range, round, sortBy } from 'es-toolkit'
import type { ScSignUpResponse, SignClockRecord, SignUpConfig } from '@/api/clockIn'
import { inDays, isWorkDay, minutesBetween, now, nowText } from '@server/core/clock'
import { stationDictionaries } from '@server/core/dictionaries'
import { demoPhoto } from '@server/core/files'
import { refuseOffMap, refuseUnless } from '@server/core/refusal'

// People clock in at each step of a station's working day, of a business trip, and of the work on either.

/** A clock-in. */
export type Clock = ScSignUpResponse
/** Where somebody clocks in, with his pictures. */
export type Spot = Omit<SignClockRecord, 'signUpConfigId' | 'signUpType' | 'busiId'>

stationDictionaries.add({ schedule_complete: { 1: '已完成', 2: '部分完成', 3: '未完成' } })

/** The day that a request names, by default today. */
export function requestedDay(text?: string) {
  refuseUnless(!text || (/^\d{4}-\d\d/.test(text) && dayjs(text).isValid()), '日期格式有误')
  return dayjs(text || now()).format('YYYY-MM-DD')
}

export function daysOfMonth(day: string) {
  const first = dayjs(requestedDay(day)).startOf('month')
  return range(first.daysInMonth()).map(index => inDays(index, first))
}

/** For demo records: the working days among so many days before today, the latest first. */
export const workdaysBefore = (days: number) =>
  range(1, days + 1)
    .map(ago => inDays(-ago))
    .filter(isWorkDay)

/** The steps with these names, in this order. */
export const stepsNamed = (firstId: number, ...names: string[]): SignUpConfig[] =>
  names.map((signUpName, index) => ({ id: firstId + index, signUpName, sortNum: index + 1 }))

export function stepAmong(steps: SignUpConfig[], id: number | string) {
  const step = steps.find(one => one.id === Number(id))
  refuseUnless(step, '打卡配置异常，请刷新后重试')
  return step
}

export function newClock({ id, signUpName }: SignUpConfig, spot: Spot, time = nowText()): Clock {
  const { area, latitude, longitude, address, additionalAddress, picList = [] } = spot
  refuseOffMap(longitude, latitude)
  const provinceName = areaList.province_list[`${area.slice(0, 2)}0000`] ?? ''
  const cityName = areaList.city_list[`${area.slice(0, 4)}00`] ?? ''
  return {
    signUpConfigId: id,
    signUpName,
    time,
    provinceName,
    cityName: cityName === provinceName ? '' : cityName,
    districtName: areaList.county_list[area] ?? '',
    district: area,
    latitude,
    longitude,
    address,
    additionalAddress,
    picList,
  }
}

/** Adds a clock-in in the order of the steps, in place of an earlier one of its step. */
export const withClock = (clocks: readonly Clock[], clock: Clock) =>
  sortBy([...clocks.filter(one => one.signUpConfigId !== clock.signUpConfigId), clock], ['signUpConfigId'])

/** The minutes from the earliest clock-in to the latest. A clock-in that was applied for later may break the order. */
export function minutesOf(clocks: readonly Clock[]) {
  const times = clocks.map(({ time }) => time).sort()
  return minutesBetween(times[0], times.at(-1)) ?? 0
}
/** The hours with two decimals, so that 59 minutes aren't shown as an hour. */
export const hoursOf = (clocks: readonly Clock[]) => round(minutesOf(clocks) / 60, 2)

/** Demo clocks, one for each step for which there is a time. */
export const demoClocks = (steps: SignUpConfig[], day: string, times: string[], address = '西园路18号') =>
  times.map((time, index) =>
    newClock(
      steps[index],
      {
        area: '330106',
        longitude: 120.08,
        latitude: 30.32,
        address,
        additionalAddress: '',
        picList: [demoPhoto(steps[index].signUpName)],
      },
      `${day} ${time}:00`,
    ),
  )
