import type { Component } from 'vue'
import { hasActivities, talkCheck, visitTypes, type VisitRecord } from '@/api/visits'
import type { Check } from '@/utils/checks'
import ActivityRows from './rows/ActivityRows.vue'
import TalkRow from './rows/TalkRow.vue'
import { customerChecks, personChecks } from './rules'
import type { Visit } from './visitRecord'

/** The rows of the card "拜访内容" below person and goals, and its checks. */
export interface TalkForm {
  /** Returns the rows with their properties, from top to bottom. Each also gets the visit as `params`, and `disabled`. */
  rows: (visit: Visit) => (false | [Component, object?])[]
  /** For a save before the end. */
  saveChecks: (visit: VisitRecord) => Check[]
  /** For the end, and for saves after it. */
  endChecks: (visit: VisitRecord) => Check[]
  /** The goals are chosen on this card, until the start. */
  choosesGoals?: boolean
  /** The toast for goals that can't be chosen here. */
  goalsTip?: string
  /** Returns the parts that can't be changed after the end. */
  endFixes?: (visit: Visit) => 'all' | 'person' | false
}

export const wholeTalk: TalkForm = {
  rows: visit => [hasActivities(visit) && [ActivityRows, { required: true }], [TalkRow]],
  saveChecks: personChecks,
  endChecks: visit => [
    ...personChecks(visit),
    [hasActivities(visit) && !visit.visitContents.items.length, '请选择活动内容'],
    talkCheck(visit),
  ],
}

/** Requires only the customer and the talk. */
export const briefTalk: TalkForm = {
  rows: visit => [hasActivities(visit) && [ActivityRows], [TalkRow]],
  saveChecks: customerChecks,
  endChecks: visit => [
    [visit.visitType !== visitTypes.innerWork && !visit.mcsName && !visit.customerId, '请选择拜访对象'],
    talkCheck(visit),
  ],
  choosesGoals: true,
}
