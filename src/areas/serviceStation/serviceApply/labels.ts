import { codes } from '@/utils/codes'

export const statuses = codes<number>([
  [720, '已保存', 'blue'],
  [730, '审批中', 'amber'],
  [740, '已驳回', 'red'],
  [750, '已完成', 'green'],
  [710, '已取消', 'grey'],
])

export const listKinds = codes([
  [701, '外出申请'],
  [703, '外购让渡'],
])
export const detailKinds = codes([
  [701, '外出申请'],
  [703, '外购或让渡申请'],
])

export const submitQuestion = { title: '提示', content: '确定提交审批吗？' }
