import dayjs, { type ConfigType } from 'dayjs'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

// The clock-in, as the stations' working days and the business trips share it.

/** People clock in for a day, or for a matter: one thing that they do on it. */
export type SignUpType = 'CALENDAR' | 'MATTER'

/** A step at which people clock in, such as an arrival. */
export interface SignUpConfig {
  id: number
  signUpName: string
  sortNum: number
}

export interface SignClockRecord {
  signUpConfigId: number
  signUpType: SignUpType
  /** The id of the day or of the matter. */
  busiId: number
  /** The district's code. */
  area: string
  /** In GCJ-02. */
  latitude: number
  longitude: number
  address: string
  additionalAddress: string
  picList?: string[]
  /** What the phone measured, as JSON text. */
  addressJson?: string
}

/** A clock-in that was made. */
export interface ScSignUpResponse extends Omit<
  SignClockRecord,
  'signUpType' | 'busiId' | 'area' | 'addressJson'
> {
  signUpName: string
  time: string
  provinceName: string
  cityName: string
  districtName: string
  /** The district's code. */
  district: string
  picList: string[]
}

/** A day takes clock-ins until 04:59:59 of the next one, so that a night shift can clock out. */
export function takesClocks(day: string, time: ConfigType) {
  const hours = dayjs(time).diff(dayjs(day).startOf('day'), 'hour', true)
  return hours >= 0 && hours < 29
}

export const clockOf = (clocks: readonly ScSignUpResponse[] | undefined, stepId: number) =>
  clocks?.find(one => one.signUpConfigId === stepId)

/** The first of the earlier steps that still has to be clocked. */
export const skippedBefore = <Step extends SignUpConfig>(
  steps: readonly Step[],
  clocks: readonly ScSignUpResponse[] | undefined,
  { sortNum }: SignUpConfig,
) => steps.find(one => one.sortNum < sortNum && !clockOf(clocks, one.id))

/**
 * Whether a step's clock-in can't be made again. Only the latest can, since an arrival lies before its departure. A
 * step without a clock-in can still get one, such as after a change of the matter's type.
 */
export const isFixed = (
  steps: readonly SignUpConfig[],
  clocks: readonly ScSignUpResponse[] | undefined,
  { id, sortNum }: SignUpConfig,
) => clockOf(clocks, id) !== undefined && steps.some(one => one.sortNum > sortNum && clockOf(clocks, one.id))

export const regionOf = ({ provinceName, cityName, districtName }: ScSignUpResponse) =>
  [provinceName, cityName, districtName].join('')

/** Checks that no required field is empty. The fields are given by their labels. */
export const requiredChecks = (fields: Record<string, unknown>) =>
  Object.entries(fields).map(([label, value]): Check => [isEmpty(value), `${label}不能为空`])

export const timesCheck = (form: { planStartTime: string; planEndTime: string }): Check => [
  form.planStartTime.slice(0, 16) > form.planEndTime.slice(0, 16),
  '开始时间不能大于结束时间',
]
