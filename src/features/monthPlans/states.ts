import { planStatuses, type PlanSummary } from '@/api/monthPlans'
import { codes } from '@/utils/codes'

export const planStates = codes([
  ['100', '草稿', 'grey'],
  ['200', '待审批', 'amber'],
  ['400', '已审批', 'green'],
  ['300', '已驳回', 'red'],
])

/** The tabs above a plan's rows. */
export const rowTabs = { planned: '1', cancelled: '2' }

/** What has happened to a plan, as far as its state tells it. */
export const historyFacts = ({ status, ...plan }: Omit<PlanSummary, 'id'>) => {
  const { draft, rejected, approved, unsaved } = planStatuses
  return {
    提交日期: status !== draft && status !== unsaved && plan.submitTime,
    审批通过日期: status === approved && plan.passTime,
    审批驳回日期: status === rejected && plan.rejectTime,
    计划变更次数: (status === rejected || status === approved) && plan.changeCount,
  }
}
