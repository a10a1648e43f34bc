import type { Component } from 'vue'
import { hasActivities, talkCheck, visitTypes, type VisitRecord } from '@/api/visits'
import type { Check } from '@/utils/checks'
import ActivityRows from './rows/ActivityRows.vue'
import TalkRow from './rows/TalkRow.vue'
import { customerChecks, personChecks } from './rules'
import type { Visit } from './visitRecord'

/** What the card "拜访内容" asks in one form beside the person and the goals, and what it demands. */
export interface TalkForm {
  /** With their properties, from top to bottom. Each is given the visit as `params`, and whether it is `disabled`. */
  rows: (visit: Visit) => (false | [Component, object?])[]
  saveChecks: (visit: VisitRecord) => Check[]
  endChecks: (visit: VisitRecord) => Check[]
  /** The goals are chosen here until the start, and not before. */
  choosesGoals?: boolean
  /** Said at goals that aren't chosen here. */
  goalsTip?: string
  /** What can't be corrected after the end. */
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

/** Only the customer and the talk are demanded. */
export const briefTalk: TalkForm = {
  rows: visit => [hasActivities(visit) && [ActivityRows], [TalkRow]],
  saveChecks: customerChecks,
  endChecks: visit => [
    [visit.visitType !== visitTypes.innerWork && !visit.mcsName && !visit.customerId, '请选择拜访对象'],
    talkCheck(visit),
  ],
  choosesGoals: true,
}
