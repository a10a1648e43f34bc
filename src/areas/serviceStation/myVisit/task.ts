import { taskStatus, visitResults } from '@/api/serviceStation/visitPlan'
import { codes } from '@/utils/codes'

export const resultTypes = codes([
  [visitResults.demand, '客户诉求'],
  [visitResults.truckPurchase, '主机复购'],
  [visitResults.partsPurchase, '配件采购'],
])

/** The step that a task takes next, by its status. */
export const nextSteps: Partial<Record<number, string>> = {
  [taskStatus.saved]: '出发',
  [taskStatus.departed]: '到达',
  [taskStatus.visiting]: '结束拜访',
}
