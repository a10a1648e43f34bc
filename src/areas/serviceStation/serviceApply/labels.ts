/*
 * Gives the states and kinds of an application their labels, and the states also a colour.
 */
import { applyKinds, applyStates } from '@/api/serviceStation/serviceApply'
import { codes } from '@/utils/codes'

export const statuses = codes<number>([
  [applyStates.saved, '已保存', 'blue'],
  [applyStates.inReview, '审批中', 'amber'],
  [applyStates.rejected, '已驳回', 'red'],
  [applyStates.passed, '已完成', 'green'],
  [applyStates.cancelled, '已取消', 'grey'],
])

export const listKinds = codes([
  [applyKinds.outing, '外出申请'],
  [applyKinds.outBuy, '外购让渡'],
])
/**
 * Kept apart from `listKinds` because the detail page words the second kind differently.
 */
export const detailKinds = codes([
  [applyKinds.outing, '外出申请'],
  [applyKinds.outBuy, '外购或让渡申请'],
])

export const submitQuestion = { title: '提示', content: '确定提交审批吗？' }
