import { codes } from '@/utils/codes'

export const statuses = codes([
  [1, '已保存', 'blue'],
  [2, '已出发', 'teal'],
  [3, '拜访中', 'red'],
  [4, '已结束', 'grey'],
  [5, '已取消', 'grey'],
])
export const resultTypes = codes([
  [1, '客户诉求'],
  [2, '主机复购'],
  [3, '配件采购'],
])

/** The step that a task takes next, by its status. */
export const nextSteps: Partial<Record<number, string>> = { 1: '出发', 2: '到达', 3: '结束拜访' }
