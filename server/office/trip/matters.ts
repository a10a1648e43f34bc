/*
 * Carries a trip matter from its first save to its submission or discarding, and plays the model
 * that checks it. The status moves in step are shared with the clocking of matters; a submitted or
 * discarded matter takes no more of them. Saving an existing matter and submitting one write first
 * and check the resulting record afterwards, which relies on a refusal undoing the call's writes.
 */
import { maker } from '@/api/audience'
import { clockOf } from '@/api/clockIn'
import * as api from '@/api/office/trip'
import { steps } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { slowWork } from '@server/core/slowWork'
import {
  matterRow,
  myDays,
  myMatters,
  namesOf,
  newMatter,
  shownMatter,
  stepsOf,
  tripMatters,
  types,
  typeWith,
  type Matter,
} from './records'

const { new: fresh, underWay, submitted, discarded } = api.tripStatus
const overText = '该行程事项已提交或已废弃'
export const step = steps(tripMatters, 'status', {
  clock: [[fresh, underWay], underWay, overText],
  submit: [[fresh, underWay], submitted, overText],
  discard: [[fresh, underWay], discarded, overText],
})

/**
 * The id may come as text, so it is made a number. A missing one becomes NaN, which equals no id,
 * and the list is empty.
 */
export const mattersOf = (calendarId: number | string | undefined, call: Call) =>
  myMatters(call).all(one => one.calendarId === Number(calendarId))

serve(api.getTripTypeList, maker, () => types)
serve(api.getTripWorkMattersList, maker, ({ calendarId }, call) => mattersOf(calendarId, call).map(matterRow))
serve(api.getTripWorkMattersDetail, maker, ({ id }, call) => shownMatter(myMatters(call).need(id)))

const openSteps = (matter: Matter) => stepsOf(matter).filter(one => !clockOf(matter.clocks, one.id))

function checkSummary(matter: Matter) {
  // The summary is checked only once no step lacks its clock; until then a matter can be saved
  // without one.
  if (!openSteps(matter).length) refuseWrong(api.summaryChecks(matter))
}

serve(api.saveTripWorkMatters, maker, ({ id, calendarId, matterSubTypeIdList, ...form }, call) => {
  const work = { ...api.noParty, ...form, matterSubTypeId: matterSubTypeIdList[0] ?? '' }
  refuseWrong(api.tripMatterChecks(work, typeWith(work.matterTypeId)))
  if (!id) return tripMatters.insert(newMatter(myDays(call).need(calendarId), work)).id
  const before = myMatters(call).need(id)
  // Saving moves no status, so step can't refuse here and the final statuses are checked by hand.
  refuseUnless(!api.isFinal(before), overText)
  checkSummary(tripMatters.update(before.id, work))
  return before.id
})

serve(api.submitTripWorkMatters, maker, ({ id, workSummary, workSummaryRemark }, call) => {
  const matter = step.submit(myMatters(call).need(id), { workSummary, workSummaryRemark })
  refuseUnless(!openSteps(matter).length, '请先完成全部打卡')
  checkSummary(matter)
})

serve(api.abandonTripMatters, maker, ({ id }, call) => void step.discard(myMatters(call).need(id)))

/** Plays the AI model that checks a matter. */
const startCheck = slowWork<{ id: number }>('tripMatterCheck', 5, ({ id }) => {
  const matter = tripMatters.get(id)!
  const gaps = [
    ...openSteps(matter).map(one => `尚未完成${one.signUpName}打卡`),
    ...(matter.workSummaryRemark ? [] : ['尚未填写工作小结']),
  ]
  // With one open step and no summary there are two gaps, so the heading 有待完善 stands over three
  // bullets. Without gaps it is 检测通过 over the matter's own line alone.
  const lines = [`${namesOf(matter).matterTypeName}：${matter.extCode1 || matter.workBrief}`, ...gaps]
  const summary = `**${gaps.length ? '有待完善' : '检测通过'}**\n\n${lines.map(line => `- ${line}`).join('\n')}`
  tripMatters.update(id, { aiDetectionRemark: JSON.stringify({ summary }) })
})

serve(api.checkTripWorkMatters, maker, ({ id }, call) => {
  const matter = myMatters(call).need(id)
  refuseUnless(!api.isFinal(matter), overText)
  // While a check is pending, asking again starts no second one. Its result replaces PENDING,
  // after which a new check can start.
  if (matter.aiDetectionRemark !== 'PENDING') startCheck({ id: matter.id })
  const { aiDetectionRemark } = tripMatters.update(matter.id, { aiDetectionRemark: 'PENDING' })
  return { aiDetectionRemark }
})
