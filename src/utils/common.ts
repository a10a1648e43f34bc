import dayjs from 'dayjs'
import { toast } from '@/runtime/feedback'
import { getCommonTime } from './getCommonTime'

type DateValue = Date | string | number | null | undefined

/** The pattern's letters: y year, M month, d day, h hour (0 to 23), m minute, s second. */
export function formatDate(value: DateValue, pattern = 'yyyy-MM-dd hh:mm') {
  if (!value) return ''
  const date = dayjs(value)
  if (!date.isValid()) {
    console.warn('params date can not be transform into Date')
    return ''
  }
  return date.format(pattern.replace(/[ydh]/g, letter => letter.toUpperCase()))
}

export const cutNextFollowTime = (value: DateValue) => formatDate(value, 'yyyy-MM-dd')

const inOneDay = () => Date.now() + 86_400_000

export const getCommonDate = () => formatDate(Date.now(), 'yyyy-MM-dd')
export const getCommonTomorrowDate = () => formatDate(inOneDay(), 'yyyy-MM-dd')
export const getCommonTomorrowTime = () => getCommonTime(inOneDay())

/**
 * True when the start is not after the end; otherwise a toast blames the start ("greater") or the end.
 * No answer while either is empty.
 */
export function getJudgmentTime(kind: string, start: string, end: string) {
  if (!start || !end) return
  const inOrder = !dayjs(start).isAfter(end)
  if (!inOrder) toast(kind === 'greater' ? '开始时间不能大于结束时间' : '结束时间不能小于开始时间')
  return inOrder
}

export const IntentionCarTypeHandle = (names?: string | null) => (names || '').replaceAll(',', '/')

/** The text of a dictionary's code. A number never finds the same code as text. */
export const filterDict = (
  code: unknown,
  entries: readonly { dicCode: string | number; dicValue: string }[],
) => entries.find(entry => entry.dicCode === code)?.dicValue
