import { checkCategories, checkStatus, repair } from '@/api/serviceStation/checkOrder'
import { codes } from '@/utils/codes'

/** The factory's pages, or a station's. */
export type Side = 'factory' | 'station'

export const navArray = [
  { name: '全部', statusList: [] },
  { name: '待分配', statusList: [checkStatus.toAllocate] },
  { name: '待派工', statusList: [checkStatus.toDispatch] },
  { name: '已派工', statusList: [checkStatus.dispatched] },
  { name: '维修待派工', statusList: [checkStatus.repairToDispatch] },
  { name: '维修已派工', statusList: [checkStatus.repairDispatched] },
  { name: '审批中', statusList: [checkStatus.inApproval, checkStatus.abnormalInApproval] },
  { name: '已驳回', statusList: [checkStatus.rejected, checkStatus.abnormalRejected] },
  { name: '已完工', statusList: [checkStatus.done] },
  { name: '异常完工', statusList: [checkStatus.abnormal] },
]

export const statusArray = codes([
  [checkStatus.toDispatch, '待派工', 'amber'],
  [checkStatus.repairToDispatch, '维修待派工', 'amber'],
  [checkStatus.dispatched, '已派工', 'blue'],
  [checkStatus.done, '已完工', 'green'],
  [checkStatus.inApproval, '完工-审批中', 'amber'],
  [checkStatus.abnormalInApproval, '异常完工-审批中', 'amber'],
  [checkStatus.abnormal, '异常完工', 'red'],
  [checkStatus.toAllocate, '待分配', 'amber'],
  [checkStatus.rejected, '完工审批-已驳回', 'red'],
  [checkStatus.abnormalRejected, '异常完工-已驳回', 'red'],
  [checkStatus.repairDispatched, '维修已派工', 'blue'],
])

export const maintenanceType = codes([
  [repair.onTheSpot, '自行不报单维修'],
  [repair.byStation, '服务站维修'],
  [repair.byOwnOrder, '自行报单维修'],
])

/** Whether a category counts as a patrol, as rust protection and charging do. Special checks do at the factory only. */
export const isXunJian = (category: number, side: Side) =>
  category >= checkCategories.patrol &&
  category <= (side === 'factory' ? checkCategories.special : checkCategories.charging)
