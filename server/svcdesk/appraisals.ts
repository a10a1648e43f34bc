/*
 * Serves the fixed questionnaires about the exclusive service with their labels, and stores the
 * submitted ratings together with the member who gave them. An unknown code or group gets an
 * answer without data, not a refusal.
 */
import { signedIn } from '@/api/audience'
import {
  getRaiseConfig,
  labelByGroup,
  raiseTypes,
  submitRaise,
  type RaiseConfig,
  type RaiseLabelGroup,
  type RaiseRecord,
} from '@/api/svcdesk/appraisals'
import { collection } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'

/**
 * Both items refer to this group, and `labelByGroup` knows no other.
 */
const groupId = 1

/**
 * `enableSubItem` goes with the list of sub-items: 1 where there are some, 0 where the list is
 * empty.
 */
const items: RaiseConfig[] = [
  {
    id: 1,
    name: '专属服务回访',
    code: 'exclusive-visit-services-item',
    type: raiseTypes.faces,
    weight: 1,
    enableGroup: 1,
    groupId,
    enableSubItem: 1,
    subItemList: [
      { id: 11, name: '服务态度', type: raiseTypes.stars, sort: 1, weight: 1 },
      { id: 12, name: '处理结果', type: raiseTypes.faces, sort: 2, weight: 1 },
    ],
  },
  {
    id: 2,
    name: '专属服务六十天回访',
    code: 'exclusive-visit-services-sixty-item',
    type: raiseTypes.stars,
    weight: 1,
    enableGroup: 1,
    groupId,
    enableSubItem: 0,
    subItemList: [],
  },
]

/**
 * Numbers the labels from `firstId`: four names from 21 on get 21 to 24. The ranges of two lists
 * must not overlap.
 */
const labels = (firstId: number, ...names: string[]) =>
  names.map((name, index) => ({
    id: firstId + index,
    name,
    code: `label-${firstId + index}`,
    sort: index + 1,
  }))

const group: RaiseLabelGroup = {
  name: '回访评价',
  code: 'visit',
  positiveLabelList: labels(21, '响应及时', '专业细致', '态度热情', '主动关怀'),
  negativeLabelList: labels(31, '响应慢', '问题没解决', '态度冷淡', '很少联系'),
}

export const evaluations = collection<RaiseRecord & { memberId: number }>('evaluations')

serve(getRaiseConfig, signedIn, ({ code }) => ({ data: items.find(one => one.code === code) }))
serve(labelByGroup, signedIn, ({ groupId: id }) => ({ data: id === groupId ? group : undefined }))
serve(submitRaise, signedIn, (record, { member }) => {
  // Accepts exactly one digit from 1 to 7, so an empty value, 0, 8 and 12 are refused.
  refuseUnless(/^[1-7]$/.test(record.evaluationValue), '请完成所有项目的评价')
  // `memberId` follows the spread, so a value in the request can't replace the caller's own.
  evaluations.insert({ ...record, memberId: member.id })
})
