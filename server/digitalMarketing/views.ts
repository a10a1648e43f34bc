/*
 * Turns stored leads into the texts and rows that the pages show, and finds and sorts leads for
 * their lists. Ids are resolved to names through the configured options, and people and stores
 * through their own modules. The functions only read a lead and compute everything anew, so states
 * such as overdue follow the clock without being saved. The two larger builders at the end combine
 * the smaller ones.
 */
import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import type { ClueSummary } from '@/api/digitalMarketing/leadLists'
import { defineTagStrToArr, valuesOf, type Registration } from '@/api/digitalMarketing/leads'
import { failReason } from '@/api/digitalMarketing/options'
import { hotlineStatuses } from '@/api/digitalMarketing/hotline'
import type { PendingClueItem } from '@/api/digitalMarketing/pending'
import { joinNames } from '@/utils/regions'
import { timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { dueFirst, finds } from '@server/core/lists'
import { members } from '@server/core/people'
import { conditions, focusTags, labelCategories, leavl, modelNames, namesOf } from './config'
import { callingDay, daysSince, isDone, stateOf, waitingTransfer, type Lead } from './lead'
import { ordersOf } from './orders'
import { storeWithId } from './stores'

/**
 * Zero is treated like a missing time.
 */
export const timeIfAny = (time?: number) => (time ? timeText(time) : undefined)
export const placeText = (place: Registration) =>
  joinNames([place.registrationProvinceName, place.registrationCityName])

/**
 * One rule for every search by name or phone, so that lists here and in other modules find the
 * same leads.
 */
export const isFound = ({ name, phone }: Lead, keyword?: string) => finds(keyword, name, phone)

/** The leads that a search finds, the latest first. */
export const foundLeads = <One extends Stored<Lead>>(some: One[], keyword?: string) =>
  some
    .filter(lead => isFound(lead, keyword))
    .sort((a, b) => (b.assigned ?? b.issued) - (a.assigned ?? a.issued) || b.id - a.id)

/** Leads with revisits, sorted by the last revisit of each. */
export const byRevisit = (some: Stored<Lead>[]) =>
  dueFirst(
    some,
    ({ revisits }) => !isDone(revisits.at(-1)!),
    ({ revisits }) => revisits.at(-1)!.due,
  )

/** The texts for the ids that a lead stores. */
export const textsOf = ({ intention, details, ownerId }: Lead) => ({
  intentionLevelName: namesOf(leavl, intention.intentionLevel),
  failReasonName: namesOf(failReason, intention.failReason),
  intentionCarTypeName: namesOf(modelNames, intention.intentionCarType),
  workingCondition: namesOf(conditions, details.workingConditionId),
  focusTag: namesOf(focusTags, details.focusTagId),
  salesName: members.get(ownerId)?.name,
})

export const lastRemark = ({ notes }: Lead) => notes.at(-1)?.text

/**
 * Labels are stored as ids and searched through all categories. Each id must still exist in the
 * configuration, because callers read the name without a check.
 */
export const labelsOf = ({ labelIds }: Lead) =>
  labelIds.map(id => labelCategories.flatMap(one => one.labelList).find(label => label.id === id)!)

/** The working conditions and labels of a lead, for the chips in lists. */
export const chipsOf = (lead: Lead) => [
  ...valuesOf(textsOf(lead).workingCondition),
  ...labelsOf(lead).map(label => label.name),
  ...defineTagStrToArr(lead.details.defineTag),
]

/** What a lead's buyer has ordered. */
export function goodsOf(lead: Lead) {
  // The first order gives the name and status, while the count covers all. Orders of 3 and 2
  // pieces show the first one's name with a count of 5.
  const orders = ordersOf(lead)
  // A sum of 0 becomes undefined, so a lead without orders shows no number.
  const count = sumBy(orders, order => order.count) || undefined
  return { name: orders.at(0)?.goodsName, status: orders.at(0)?.status, count }
}

/** The places of a lead's transfer that waits for its approval. Undefined if there is none. */
export function waitingTransferTexts(lead: Lead) {
  const transfer = waitingTransfer(lead)
  // Without a waiting transfer the undefined is passed on, which callers can spread into a row
  // without adding any field.
  return (
    transfer && {
      targetAddress: placeText(transfer.after),
      beforeCenterName: storeWithId(transfer.from).name,
      targetCenterName: storeWithId(transfer.to).name,
    }
  )
}

/** A hotline order is overdue when nobody has called by the end of the next day. */
export function hotlineStatus({ chatRecord, firstCalled, created }: Lead) {
  // The order decides: a chat record closes the order even if no call was noted, and a first call
  // prevents overdue however late it came.
  if (chatRecord) return hotlineStatuses.closed
  if (firstCalled) return hotlineStatuses.called
  // One day since the creation is still fresh, and two are overdue.
  return daysSince(created) > 1 ? hotlineStatuses.overdue : hotlineStatuses.fresh
}

/**
 * These fields are common to both row builders below. The stage goes out as a number here, unlike
 * in the referral rows.
 */
const identityOf = ({ name, phone, stage, channel }: Lead) => ({
  name,
  phone,
  followStatus: stage,
  channelParent: channel,
})

export function summaryOf(lead: Lead): ClueSummary {
  // The state is computed once, as it decides which extra fields the row gets.
  const state = stateOf(lead)
  const { intentionLevelName, failReasonName } = textsOf(lead)
  // The day counts appear only in their own state, since spreading false adds nothing. With a call
  // planned for the 4th and a calling day on the 7th, `overdueDay` is 3.
  return {
    ...identityOf(lead),
    isHeadquarter: 0,
    intentLevel: intentionLevelName,
    followRemark: lastRemark(lead),
    nextFollowTime: lead.nextCall,
    assignTime: timeIfAny(lead.assigned),
    ...(state === 'overdue' && { overdueDay: dayjs(callingDay()).diff(lead.nextCall, 'day') }),
    ...(state === 'failed' && { failDay: daysSince(lead.stageSince), failReasonName }),
  }
}

/**
 * Names replace ids here: `intentionLevel` carries the level's text, and `recommenderName` the
 * name of the lead's owner. The issue time is formatted directly because each lead has one, while
 * the assignment can be missing.
 */
export function todoOf(lead: Stored<Lead>): PendingClueItem {
  const { intentionLevelName, intentionCarTypeName, salesName } = textsOf(lead)
  return {
    id: String(lead.id),
    ...identityOf(lead),
    ...waitingTransferTexts(lead),
    intentionLevel: intentionLevelName,
    intentionCarTypeName,
    defineTag: defineTagStrToArr(lead.details.defineTag).join(),
    remark: lastRemark(lead),
    assignTime: timeIfAny(lead.assigned),
    assignToCenterTime: timeText(lead.issued),
    recommenderName: salesName,
  }
}
