import dayjs from 'dayjs'
import { toast } from '@/runtime/feedback'
import { formatDate } from '@/utils/dates'
import { TxTransBMapMap } from '@/utils/coordinates'
import { isEmpty } from '@/utils/form'
import { getCommonTime } from '@/utils/getCommonTime'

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

/** The text of a dictionary's code. A number never finds the same code as text. */
export const filterDict = (
  code: unknown,
  entries: readonly { dicCode: string | number; dicValue: string }[],
) => entries.find(entry => entry.dicCode === code)?.dicValue

export interface FormField {
  key: string
  /** The key under which the form keeps the text of a coded value. */
  showKey?: string
  defaultValue?: unknown
}

/** A record with every key of the fields: the given value, else the field's default, else "". */
export function createDefaultForm(fields: FormField[], values: Record<string, unknown>) {
  const defaults = Object.fromEntries(fields.map(field => [field.key, field.defaultValue]))
  const keys = fields.flatMap(({ key, showKey }) => (showKey ? [key, showKey] : [key]))
  return Object.fromEntries(
    keys.map(key => [key, isEmpty(values[key]) ? (defaults[key] ?? '') : values[key]]),
  )
}

const brackets = {
  round: /\(([^()]+)\)/g,
  square: /\[([^[\]]+)\]/g,
  curly: /\{([^{}]+)\}/g,
}

/** The texts in brackets, from left to right. Of nested brackets, only the innermost count. */
export const extractBracketContent = (
  text: string,
  kind: keyof typeof brackets = 'round',
  withBrackets = false,
) => [...text.matchAll(brackets[kind])].map(([whole, content]) => (withBrackets ? whole : content))

export const requiredValid = (value: unknown) => Boolean(value) && String(value).trim() !== ''

/** GCJ-02 to BD-09; a missing coordinate stays missing. */
export function GdTransBMapMap(lng: number, lat: number) {
  const converted = TxTransBMapMap(lng, lat)
  return { lat: lat && converted.lat, lng: lng && converted.lng }
}
