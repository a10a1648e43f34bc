import { get, post } from '@/api/operation'
import type { CodeOf } from '@/utils/codes'

/** Whoever holds it admits people with tickets to the park. */
export const gateCode = 'svcdesk:travel:check'

/** Of a booking: to be paid, to be used, used, cancelled, returned, void. */
export const TickStatus = { DPay: 10, DUse: 20, Used: 30, Cancel: 40, TP: 50, WXD: 60 } as const
/** Of one visitor: to be admitted, admitted, cancelled, returned, expired. */
export const VisitorStatus = { DUse: 10, Used: 20, Cancel: 30, TP: 40, GQ: 50 } as const
export const ticketTypes = { adult: 10, parentChild: 20, child: 30 } as const

export interface VisitDaySummary {
  visitTime: string
  appointNum: number
  visitNum: number
}

interface Slot {
  visitNo: string
  visitTime: string
  /** Its length in minutes. */
  session: number
}

export interface DayAppointment extends Slot {
  ticketNum: number
  noCheckNum: number
}

export interface TravelVisitor {
  id: number
  name: string
  card: string
  status: CodeOf<typeof VisitorStatus>
  visitCode: string
}

export interface TravelOrder extends Slot {
  id: number
  status: CodeOf<typeof TickStatus>
  ticketType: CodeOf<typeof ticketTypes>
  parentChildType?: number
  actualAmount: number
  insuredNum: number
  createTime: string
  contactName: string
  contactPhone: string
  visitorList?: TravelVisitor[]
}

/** A period with both ends, or one day. */
export type TravelDays = { startTime?: string; endTime?: string; currentTime?: string }

const orders = 'api/synergy/mgt/v1/travel/order'
/** How many visitors each day expects, and how many have come. */
export const travelVisitors = get<TravelDays, { list: VisitDaySummary[] }>(`${orders}/visit-user`)
/** The bookings of one day. */
export const travelSingleVistors = get<{ currentTime: string }, { list: DayAppointment[] }>(
  `${orders}/single-day`,
)
/** The visitor with this code comes first. */
export const getTravelOrderDetail = get<{ id: string; code: string }, TravelOrder>(`${orders}/{id}`)
export const getTravelOrderByVisitNo = get<{ visitNo: string }, TravelOrder>(orders)
/** Admits a visitor at the gate. */
export const checkTravelOrder = post<
  { id: number; visitCode: string },
  { status: CodeOf<typeof VisitorStatus> }
>(`${orders}/check`)
