import dayjs from 'dayjs'
import type { Id } from '@/api/customerBook'
import { endsWithVisit, todoTypes, type VisitPendingItem } from '@/api/visits'
import { handOver } from '@/kit/page/handOver'
import type { Tone } from '@/runtime/pages'

/** The chosen visit, for the page of the to-do. */
export const visitObj = handOver<{ visitId?: Id }>('visitObj')

export const kindTag = (todo: VisitPendingItem): { text: string; tone: Tone } => ({
  text: todo.subTypeName,
  tone: endsWithVisit(todo) ? 'green' : todo.subType === todoTypes.dissatisfied ? 'blue' : 'red',
})

/** Returns the days until a to-do is due. From 0 down it is overdue. */
export const daysLeft = (overdueTime: string, today: string) =>
  dayjs(overdueTime).startOf('day').diff(today, 'day')
