/*
 * Turns the lists of people in a daily report into labelled lines of names, for absences and for
 * overdue visits.
 */
import type { DailyReport } from '@/api/marketing/scores'

type Person = { name?: string; num?: number }

/**
 * A person with num 2 reads as "name(2家)". A 0 is shown as well; only a missing number leaves the
 * brackets out.
 */
export const namesOf = (people?: Person[]) =>
  (people ?? []).map(({ name, num }) => (num === undefined ? name : `${name}(${num}家)`)).join('、')

/** The people by label. Labels without anybody are left out. */
const groups = (lists: Record<string, Person[] | undefined>) =>
  Object.entries(lists).flatMap(([label, people]) =>
    people?.length ? { label, people: namesOf(people) } : [],
  )

export const absentees = (report: DailyReport) =>
  groups({
    旷工一天: report.dailySkipWorkOneDay,
    旷工半天: report.dailySkipWorkHalfDay,
    时长不足: report.dailyWorkLack,
  })

export const overdueVisits = (report: DailyReport) =>
  groups({
    'A 类客户超期未回访': report.dailyPlanCustomerNoVisitA,
    'V 类客户超期未回访': report.dailyPlanCustomerNoVisitV,
  })
