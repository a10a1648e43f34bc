import dayjs from 'dayjs'

type Time = Date | number | string
/** Minutes east of UTC, without whole days, or a text such as "UTC+8", "GMT-3" or "5:30". */
type Zone = string | number | null | undefined

const minute = 60_000

function minutesOf(zone: Zone) {
  if (typeof zone === 'number') return zone % 1440
  if (typeof zone !== 'string') throw new Error('时区格式无效，请传入字符串（如 "UTC+8"）或数字')
  const [isZone, sign, hours, minutes = 0] =
    zone.trim().match(/^(?:UTC|GMT)?\s*([+-])?(\d{1,2})(?::(\d{2}))?$/i) ?? []
  if (!isZone) throw new Error('时区格式无效，请传入如 "UTC+8"、"UTC-5:30" 或数字格式')
  const offset = (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes))
  if (offset < -720 || offset > 840) throw new Error('时区偏移超出范围（必须在 UTC-12:00 到 UTC+14:00 之间）')
  return offset
}

const onLocalClock = (date: Date) => date.getTime() - date.getTimezoneOffset() * minute

/** The date and time that a clock shows, in milliseconds as if the clock stood in UTC, which has no summer time. */
function clockReading(time: Time) {
  if (typeof time === 'number' || time instanceof Date) return onLocalClock(new Date(time))
  if (typeof time !== 'string') return NaN
  const text = time.replace(/\s+/, 'T')
  if (/T.*(Z|[+-]\d{2}:?\d{2})$/i.test(text)) return onLocalClock(new Date(text))
  return Date.parse(text.includes('T') ? `${text}Z` : `${text}T00:00Z`)
}

/** Converts a time from one zone to another. A date or a number is first read as local time. */
export function convertZoneTime(time: Time, from: Zone, to: Zone, pattern = 'YYYY-MM-DD HH:mm:ss') {
  const reading = clockReading(time)
  if (Number.isNaN(reading)) throw new Error('输入时间格式无效，请传入正确的时间字符串、时间戳或 Date 对象')
  const shifted = new Date(reading + (-minutesOf(from) + minutesOf(to)) * minute)
  const [YYYY, MM, DD, HH, mm, ss] = shifted.toISOString().match(/\d+/g)!
  const fields: Record<string, string> = { YYYY, MM, DD, HH, mm, ss }
  return pattern.replace(/YYYY|MM|DD|HH|mm|ss/g, name => fields[name])
}

/** The instant at which the clocks of a zone show `time`. */
export const instantOf = (time: string, zone: string) =>
  convertZoneTime(time, zone, 0, 'YYYY-MM-DDTHH:mm:ss+00:00')

/** The local time zone, now or at a time: "UTC+8", "UTC-3:30". */
export function getTimezone(time?: Time) {
  const offset = dayjs(time).format('Z')
  const [isOffset, sign, hours, minutes] = offset.match(/^([+-])(\d{2}):(\d{2})$/) ?? []
  if (!isOffset) return `UTC${offset}`
  return `UTC${sign}${Number(hours)}${Number(minutes) ? `:${Number(minutes)}` : ''}`
}
