/*
 * Prepares a plan review for its form and keeps the user's answers in step with it. loadReview
 * fetches a review and fills the derived fields of its rows, withAnswers lays answers over a newer
 * review, and followChoice tidies a row after a choice. loadReview and followChoice change rows in
 * place, while withAnswers builds new ones.
 */
import dayjs from 'dayjs'
import { mapValues, pick } from 'es-toolkit'
import type { Code } from '@/api/customerBook'
import {
  answerFields,
  closeReasons,
  demandChanges,
  demandLabel,
  dueNow,
  visitPlanReplayDetail,
  type PlanReview,
  type ReviewCustomerRow,
} from '@/api/marketing/monthPlans'
import { restoreOrEmpty } from '@/utils/restoreOrEmpty'

/** Makes "2024-01" of the list's "2024-1". */
export const paddedMonth = (month = '') => month.replace(/-(\d)$/, '-0$1')

export const reviewTitle = (month: string) =>
  `${dayjs(month).isValid() ? dayjs(month).format('YYYY年M月') : ''}计划复盘`
/**
 * Works for "2024-1" and "2024-01" alike, both giving 1; an empty month gives 0.
 */
export const monthNumber = (month: string) => Number(month.slice(5, 7))

export async function loadReview(visitPlanId: string | undefined, month: string) {
  // Without a plan id nothing is fetched and the result is undefined, so callers have to cope with
  // having no review.
  if (!visitPlanId) return
  const review = await visitPlanReplayDetail({ visitPlanId })
  for (const row of [...review.targetNoOrderCustomerList, ...review.haveOrderCustomerList])
    row.currentMonthDemand = demandLabel(row.needMonth, month)
  for (const row of review.targetNoOrderCustomerList) {
    // Needs the label set by the loop above: a row whose label equals dueNow takes noOrderCode,
    // any other takes needChangeCode.
    row.recordHistoryNeedChange = row.currentMonthDemand === dueNow ? row.noOrderCode : row.needChangeCode
    row.rollReason ??= ''
  }
  for (const row of review.nonTargetVisitCustomerList) row.visitReason ??= ''
  return review
}

/** The current customers with the user's answers. A lost-order report that is stored is no longer part of them. */
export function withAnswers(answered: PlanReview, now: PlanReview): PlanReview {
  const { nonTargetVisitReason } = answered
  const rows = mapValues(answerFields, (fields, section) =>
    now[section].map(row => {
      // Rows are matched by customerId, so a customer without an answer keeps the fetched values,
      // and an answer for a customer who is no longer in the section is dropped.
      const said = answered[section].find(one => one.customerId === row.customerId)
      return {
        ...row,
        ...(said && pick(said, fields)),
        lostOrderReq: row.lostOrderId ? null : said?.lostOrderReq,
      }
    }),
  )
  // The later spread wins: sections named in answerFields are replaced by the merged rows, the
  // others stay as fetched.
  return { ...now, ...rows, nonTargetVisitReason }
}

/** Empties the fields that the chosen reason or change of demand doesn't need. */
export function followChoice(row: ReviewCustomerRow, code: Code) {
  const isClosed = String(code) === demandChanges.closed
  restoreOrEmpty(String(code) === demandChanges.rolled, row, { rollMonth: '', rollReason: '' })
  restoreOrEmpty(isClosed, row, { closeReasonCode: '', closeReasonStr: '', lostOrderReq: null })
  // Has to come last, so that a stored lost-order report sets the reason whatever the step before
  // left in these fields.
  if (isClosed && row.lostOrderId)
    Object.assign(row, { closeReasonCode: closeReasons.lostOrder, closeReasonStr: '丢单' })
}
