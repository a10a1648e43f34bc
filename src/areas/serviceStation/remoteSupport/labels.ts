/*
 * Turns the codes and numbers of remote support into the texts and tags that its pages show. The
 * functions keep no state, and an unknown code gives a fallback or an empty text, not an error.
 */
import {
  inspect,
  onlineStatuses,
  secondTypesOf,
  suppest,
  supportTypes,
  type CallCriteria,
  type Collaboration,
  type Expert,
} from '@/api/serviceStation/remoteSupport'
import { codes } from '@/utils/codes'

/**
 * An unknown code gets the label of the third type.
 */
export const supportTypeLabel = (code: string) =>
  (supportTypes.find(one => one.value === code) ?? supportTypes[2]).label
export const secondTypeLabel = (code?: string) =>
  [...inspect, ...suppest].find(one => one.value === code)?.label ?? ''

export const criteriaOf = (assistType: string, assistSecondType: string, fault: string): CallCriteria => ({
  assistSecondType,
  assistSecondTypeDesc: secondTypesOf(assistType).find(one => one.value === assistSecondType)?.label ?? '',
  assistType,
  assistTypeDesc: supportTypeLabel(assistType),
  fault,
})

/** The names of an expert's fields. "B10" doesn't include "B1". */
export function expertiseLabels({ expertise }: Pick<Expert, 'expertise'>) {
  // Takes a letter with all the digits after it, so "A1,B10" gives A1 and B10. Without a match the
  // set is empty, and so is the list of names.
  const held = new Set(String(expertise).match(/[AB]\d+/g))
  return [...inspect, ...suppest].filter(one => held.has(one.value)).map(one => one.label)
}

const { offline, busy, idle } = onlineStatuses
/**
 * Any status other than offline and busy is shown as idle.
 */
export const statusTag = ({ onlineStatus }: Expert) =>
  codes([
    [offline, '离线', 'grey'],
    [busy, '忙碌', 'amber'],
    [idle, '空闲', 'green'],
  ]).tag(onlineStatus === offline || onlineStatus === busy ? onlineStatus : idle)

/**
 * Minutes start above 60: 60 gives "60秒" and 61 gives "1分1秒".
 */
export const durationText = (seconds = 0) =>
  seconds > 60 ? `${Math.floor(seconds / 60)}分${seconds % 60}秒` : `${seconds}秒`
/**
 * Counts from 1 with at least two digits: index 0 gives "01".
 */
export const placeText = (index: number) => String(index + 1).padStart(2, '0')
/**
 * Only the status 0 reads as unfinished; a missing one reads as finished.
 */
export const finishText = ({ zzrtsStatus }: Collaboration) => (zzrtsStatus === 0 ? '未完成' : '已完成')

/** The length of the calls in minutes: at least 1, or 0 without any call. */
export const overviewMinutes = (seconds: number) =>
  seconds > 60 ? Math.round(seconds / 60) : seconds === 0 ? 0 : 1

export const callFacts = (one: Collaboration) => ({
  协作次数: `${one.zzrtsCount ?? 0}次`,
  协作时长: durationText(one.zzrtsTimeSum),
  发起时间: one.zzrtsOpentime || '--',
  完结时间: one.zzrtsFinitime || '--',
})
