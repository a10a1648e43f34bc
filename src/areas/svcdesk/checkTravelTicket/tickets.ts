import dayjs, { type Dayjs } from 'dayjs'
import { messageOf } from '@/api/operation'
import { ticketTypes, type TravelOrder } from '@/api/svcdesk/travel'
import { scanCode } from '@/device/scanner'
import { toast } from '@/runtime/feedback'
import { weekday } from '@/utils/dates'

const titles = (table: Record<number, string>, otherwise: string) => (code: unknown) =>
  (typeof code === 'number' && table[code]) || otherwise

export const orderStatusTitle = titles(
  { 10: '待付款', 20: '待使用', 30: '已完成', 40: '已取消', 50: '已退票' },
  '无效单',
)
export const visitorStatusTitle = titles({ 10: '待使用', 20: '已使用', 30: '已取消', 40: '已退票' }, '已过期')
const ticketTypeTitle = titles({ 10: '成人票', 20: '亲子票', 30: '儿童票' }, '自定义')
const parentChildTypeTitle = titles({ 10: '一大一小', 20: '两大一小' }, '两大两小')

export const ticketName = ({ ticketType, parentChildType }: TravelOrder) =>
  ticketTypeTitle(ticketType) +
  (ticketType === ticketTypes.parentChild ? `-${parentChildTypeTitle(parentChildType)}` : '')

export const slotOf = ({ visitTime, session }: Pick<TravelOrder, 'visitTime' | 'session'>) =>
  `${visitTime}-${dayjs(visitTime).add(session, 'minute').format('HH:mm')}`

export type Ticket = { id: string; currentVisitCode: string }

/** The ticket in a scanned code. Only its two ids are taken, since anybody can print a code. */
export function ticketIn(text: string): Ticket | undefined {
  try {
    const { channel, info } = JSON.parse(text)
    const ticket = { id: String(info.id ?? ''), currentVisitCode: String(info.currentVisitCode ?? '') }
    if (channel === 'travel' && /[^.]/.test(ticket.id)) return ticket
  } catch {
    // not a ticket's code
  }
}

/** Scans a code, and returns its `ticket`, if it has one. Undefined if nothing was scanned. */
export async function scanTicket() {
  const text = await scanCode({ onlyQrCodes: true }).catch(error => void toast(messageOf(error)))
  return text ? { ticket: ticketIn(text) } : undefined
}

const nearDays = ['前天', '昨天', '今天', '明天', '后天']

/** The entries of the date strip, from the first day to the last. */
export const daysBetween = (first: string, last: string, today: Dayjs) =>
  Array.from({ length: dayjs(last).diff(first, 'day') + 1 }, (_, index) => {
    const date = dayjs(first).add(index, 'day')
    return {
      day: nearDays[date.diff(today.startOf('day'), 'day') + 2] ?? `周${weekday(date)}`,
      date: date.format('DD'),
      fullDate: date.format('YYYY-MM-DD'),
    }
  })
