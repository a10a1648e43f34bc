/*
 * Keeps visit bookings and the visitors in them, and answers the gate that checks their tickets.
 * The two are stored apart and joined by `bookingId`. Visitors are admitted one at a time, each by
 * his own code, and the booking turns to used once none of them is left to admit. The lists count
 * visitors by stored status, while expiry is worked out when a booking is read.
 */
import dayjs from 'dayjs'
import { groupBy, pick, range, sortBy } from 'es-toolkit'
import { withCode } from '@/api/audience'
import * as api from '@/api/svcdesk/travel'
import { TickStatus, VisitorStatus } from '@/api/svcdesk/travel'
import { asCode } from '@/utils/asCode'
import { now, today } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { steps } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { demoCodes } from '@server/core/samples'
import { newSecret } from '@server/core/secret'
import { serve } from '@server/core/serve'

type Booking = Omit<api.TravelOrder, 'id' | 'visitorList'>
type Visitor = Omit<api.TravelVisitor, 'id'> & { bookingId: number }

/**
 * The first name of a party must differ from those of the others: the demo visitors find their
 * party again by the booking's contact name, which is that first name.
 */
const parties = [
  {
    names: ['沈国华', '沈小雨'],
    at: '09:30',
    ticketType: api.ticketTypes.parentChild,
    parentChildType: 10,
    actualAmount: 128,
  },
  {
    names: ['顾明', '陆婷', '顾一诺'],
    at: '10:30',
    ticketType: api.ticketTypes.parentChild,
    parentChildType: 20,
    actualAmount: 198,
  },
  { names: ['方志远'], at: '14:00', ticketType: api.ticketTypes.adult, actualAmount: 80 },
  { names: ['蒋欣'], at: '15:00', ticketType: api.ticketTypes.child, actualAmount: 48, isRefunded: true },
]

export const bookings = collection<Booking>('travelBookings', () =>
  range(-2, 8).flatMap(days => {
    const day = dayjs(now()).add(days, 'day')
    // Today gets 4 - 0 = 4 parties, tomorrow 3, the day after 2, and the third day from now 4
    // again. The refunded party is the fourth, so it turns up on days 0, 3 and 6. Today's first
    // party has already been in.
    return parties.slice(0, 4 - (Math.abs(days) % 3)).map(({ names, at, isRefunded, ...ticket }, index) => ({
      ...ticket,
      visitNo: orderNumber('TR', day),
      visitTime: day.format(`YYYY-MM-DD ${at}`),
      session: 90,
      status: isRefunded ? TickStatus.TP : days < 0 || (!days && !index) ? TickStatus.Used : TickStatus.DUse,
      insuredNum: names.length,
      createTime: dayjs(now()).subtract(5, 'day').format('YYYY-MM-DD 20:15:00'),
      contactName: names[0],
      contactPhone: String(13_605_710_020 + index),
    }))
  }),
)

const visitorStates: Record<number, api.TravelVisitor['status']> = {
  [TickStatus.Used]: VisitorStatus.Used,
  [TickStatus.TP]: VisitorStatus.TP,
}

export const visitors = collection<Visitor>('travelVisitors', () =>
  bookings.demo().flatMap(({ id: bookingId, contactName, status }) =>
    parties
      .find(({ names }) => names[0] === contactName)!
      .names.map((name, index) => ({
        bookingId,
        name,
        card: `330106${1985 + index * 14}0612${String(bookingId % 10_000).padStart(4, '0')}`,
        status: visitorStates[status] ?? VisitorStatus.DUse,
        visitCode: newSecret(),
      })),
  ),
)

/**
 * What is left has the form `YYYY-MM-DD`, so comparing two such texts as strings compares the
 * days.
 */
const dayOf = (time: string) => time.split(' ')[0]
const visitorsOf = ({ id }: Stored<Booking>) => visitors.where('bookingId', id)
const countIn = (some: Stored<Booking>[], ...states: number[]) =>
  some.flatMap(visitorsOf).filter(one => states.includes(one.status)).length

/** The bookings of these days that are paid for and not given back, in the order of their slots. */
const bookedFor = (first: string, last = first) =>
  sortBy(
    bookings.all(
      ({ status, visitTime }) =>
        (status === TickStatus.DUse || status === TickStatus.Used) &&
        dayOf(visitTime) >= dayOf(first) &&
        dayOf(visitTime) <= dayOf(last),
    ),
    ['visitTime'],
  )

const gate = withCode(api.gateCode)

serve(api.travelVisitors, gate, ({ currentTime, startTime = currentTime, endTime = currentTime }) => {
  refuseUnless(startTime && endTime, '请选择日期')
  // The bookings come sorted by time and `groupBy` keeps the order of first appearance, so the
  // days ascend. A day without valid bookings has no entry.
  const days = groupBy(bookedFor(startTime, endTime), one => dayOf(one.visitTime))
  return {
    list: Object.entries(days).map(([day, some]) => ({
      visitTime: `${day} 00:00:00`,
      appointNum: countIn(some, VisitorStatus.DUse, VisitorStatus.Used),
      visitNum: countIn(some, VisitorStatus.Used),
    })),
  }
})

serve(api.travelSingleVistors, gate, ({ currentTime }) => ({
  list: bookedFor(currentTime).map(booking => ({
    ...pick(booking, ['visitNo', 'visitTime', 'session']),
    ticketNum: countIn([booking], VisitorStatus.DUse, VisitorStatus.Used),
    noCheckNum: countIn([booking], VisitorStatus.DUse),
  })),
}))

/** A ticket is valid on one day only. */
const hasExpired = ({ visitTime }: Booking) => dayOf(visitTime) < today()

/**
 * Expiry is shown but not stored: a visitor who missed yesterday's visit is given as `GQ`, while
 * one who was admitted stays `Used`. A caller may pass the visitors in an order of its own.
 */
const bookingRecord = (booking: Stored<Booking>, list = visitorsOf(booking)) => ({
  ...booking,
  visitorList: list.map(({ bookingId: _booking, status, ...one }) => ({
    ...one,
    status: status === VisitorStatus.DUse && hasExpired(booking) ? VisitorStatus.GQ : status,
  })),
})

serve(api.getTravelOrderDetail, gate, ({ id, code }) => {
  const booking = bookings.get(id)
  // The id alone isn't enough: the code has to belong to a visitor of this very booking.
  const holder = booking && visitorsOf(booking).find(one => one.visitCode === code)
  refuseUnless(booking && holder, '无效的门票二维码')
  return bookingRecord(booking, [holder, ...visitorsOf(booking).filter(one => one !== holder)])
})

serve(api.getTravelOrderByVisitNo, gate, ({ visitNo }) => {
  const booking = bookings.find(one => one.visitNo === asCode(visitNo))
  refuseUnless(booking, '未找到该预约单')
  return bookingRecord(booking)
})

const step = steps(visitors, 'status', { admit: [[VisitorStatus.DUse], VisitorStatus.Used, '该票已被检过'] })

serve(api.checkTravelOrder, gate, ({ id, visitCode }) => {
  const visitor = visitors.get(id)
  refuseUnless(visitor?.visitCode === visitCode, '无效的门票')
  const { status } = step.admit(visitor)
  const booking = bookings.get(visitor.bookingId)!
  refuseUnless(booking.status === TickStatus.DUse, '该预约单当前不能检票')
  refuseUnless(!hasExpired(booking), '该票已过期')
  // Past days are refused above, so this turns away tickets for a later day.
  refuseUnless(dayOf(booking.visitTime) === today(), `该票仅限${dayOf(booking.visitTime)}当日使用`)
  // The admitted visitor no longer counts as unused. In a party of three, the first leaves 2 and
  // the second 1, so the booking stays open; the third leaves 0 and completes it.
  if (!countIn([booking], VisitorStatus.DUse)) bookings.update(booking.id, { status: TickStatus.Used })
  return { status }
})

// The booking's number keeps people of the same name apart, since `Object.fromEntries` would keep
// just the last of two equal labels.
demoCodes('今天的入园门票', () =>
  Object.fromEntries(
    bookedFor(today()).flatMap(booking =>
      visitorsOf(booking).map(({ name, visitCode }) => [
        `${name} ${booking.visitNo}`,
        JSON.stringify({ channel: 'travel', info: { id: booking.id, currentVisitCode: visitCode } }),
      ]),
    ),
  ),
)
