import { planStatuses, type PlanSummary } from '@/api/monthPlans'
import { codes } from '@/utils/codes'

const { draft, waiting, rejected, approved, unsaved } = planStatuses

export const planStates = codes([
  [draft, '草稿', 'grey'],
  [waiting, '待审批', 'amber'],
  [approved, '已审批', 'green'],
  [rejected, '已驳回', 'red'],
])

/** Returns the dates of a plan that fit its state. */
export const historyFacts = ({ status, ...plan }: Omit<PlanSummary, 'id'>) => ({
  提交日期: status !== draft && status !== unsaved && plan.submitTime,
  审批通过日期: status === approved && plan.passTime,
  审批驳回日期: status === rejected && plan.rejectTime,
  计划变更次数: (status === rejected || status === approved) && plan.changeCount,
})
