import { omit, pick } from 'es-toolkit'
import {
  stages,
  stepQuestions,
  valuesOf,
  type ClueRecord,
  type FollowUp,
  type StepAnswers,
} from '@/api/digitalMarketing/leads'
import { levelChecks } from '@/areas/digitalMarketing/clue/myClues/useIntention'
import type { Check } from '@/utils/checks'
import { isEmpty, isNotEmpty } from '@/utils/form'
import { followStatusEnum, rowsOf, steps, type FollowUpForm, type Row } from './steps'

const { firstCall, callAgainOrToStore, forcedDeal, completedOrder } = followStatusEnum

/** The mark of each step, up to the furthest that the user has opened. */
export type Marks = ('done' | 'skipped' | 'current')[]

export function formOf(lead: ClueRecord, answers: StepAnswers = {}): FollowUpForm {
  const status = lead.followStatusPure || lead.followStatus
  return {
    ...lead,
    ...answers,
    followStatusPure: status === stages.signed ? stages.won : status,
  }
}

/** The step at which the page opens. */
export const startOf = ({ followStatusPure }: FollowUpForm) =>
  Math.max(
    firstCall,
    steps.findIndex(step => step.followStatus === followStatusPure),
  )

export function marksOf(form: FollowUpForm): Marks {
  const skipped = valuesOf(form.skipFollowStatus).map(Number)
  const before = steps.slice(0, startOf(form))
  return [...before.map(step => (skipped.includes(step.followStatus) ? 'skipped' : 'done')), 'current']
}

/** The marks after the user has gone on from a step. A step of an earlier follow-up keeps its mark. */
export function stepNext(marks: Marks, index: number, form: FollowUpForm, skipped: boolean): Marks {
  const isSettled = steps[index].followStatus < form.followStatus
  const marked = isSettled ? marks : marks.with(index, skipped ? 'skipped' : 'done')
  return index === marks.length - 1 ? [...marked, 'current'] : marked
}

export const basicChecks = (form: FollowUpForm): Check[] => [
  ...levelChecks(form),
  [isEmpty(form.followRemark), '请输入您需要备注的内容'],
]

/** Whether each shown row of this weight is filled in. */
const filled = (index: number, form: FollowUpForm, weight: Row['weight']) =>
  rowsOf(index, form)
    .filter(row => row.weight === weight)
    .map(row => isNotEmpty(form[row.field]))

const isComplete = (index: number, form: FollowUpForm) => filled(index, form, 'required').every(Boolean)
const isBegun = (index: number, form: FollowUpForm) =>
  [...filled(index, form, 'required'), ...filled(index, form, 'begins')].some(Boolean)
const missedCall = (index: number, form: FollowUpForm) =>
  (index === firstCall && form.phoneConnection === 0) ||
  (index === callAgainOrToStore && form.secondPhoneConnection === 0)

/** The reason why "下一步" can't leave a step, and whether the step may be skipped. */
export function obstacleOf(index: number, form: FollowUpForm) {
  const recorded = '如选择跳过将会被记录此步骤未完成。'
  if (isComplete(index, form) && !basicChecks(form).some(([isWrong]) => isWrong)) {
    if (!missedCall(index, form)) return undefined
    return { maySkip: true, text: `您的再呼电话未接通，请先拨通客户电话后在进行下一步操作，${recorded}` }
  }
  if (index === firstCall)
    return { maySkip: false, text: '基础信息没填，此步骤无法跳过，请先完成必填项的填写。' }
  if (index === forcedDeal) return { maySkip: false, text: '此步骤无法跳过，请先完成必填项的填写。' }
  return { maySkip: true, text: `您当前有未完成的填写项，请全部完成以后再进行下一步操作，${recorded}` }
}

/** The stage after a follow-up. The furthest step with an entry decides: a complete one leads to the next stage. */
function statusReached(form: FollowUpForm, marks: Marks, hasOrders: boolean) {
  const top = marks.length - 1
  if (top === completedOrder && hasOrders) return stages.won
  let index = Math.min(top, forcedDeal)
  while (index > startOf(form) && !isBegun(index, form)) index--
  if (!isComplete(index, form) || missedCall(index, form)) return steps[index].followStatus
  if (index === forcedDeal && hasOrders) return stages.won
  if (index === forcedDeal) return form.signContract ? stages.signed : steps[index].followStatus
  return steps[index + 1].followStatus
}

/** Stages whose saved name differs from the step's. */
const savedNames: Record<number, string> = { 60: '提交方案', 75: '已下定' }

export function followUpOf(form: FollowUpForm, marks: Marks, orderIds: string[]): FollowUp {
  const followStatus = statusReached(form, marks, orderIds.length > 0)
  const skipped = steps.filter(
    (step, index) => marks[index] === 'skipped' && step.followStatus < followStatus,
  )
  return {
    ...omit(form, stepQuestions),
    marketClueStatusReq: pick(form, stepQuestions),
    followStatus,
    followStatusName:
      savedNames[followStatus] ?? steps.find(step => step.followStatus === followStatus)!.name,
    skipFollowStatus: skipped.map(step => step.followStatus).join(),
    ...(followStatus === stages.won && { bindOrderVO: { clueId: form.id, ids: orderIds } }),
  }
}
