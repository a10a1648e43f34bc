import { codes } from '@/utils/codes'

/** The factory's pages, or a station's. */
export type Side = 'factory' | 'station'

export const navArray = [
  { name: '全部', statusList: [] },
  { name: '待分配', statusList: [10] },
  { name: '待派工', statusList: [0] },
  { name: '已派工', statusList: [2] },
  { name: '维修待派工', statusList: [1] },
  { name: '维修已派工', statusList: [13] },
  { name: '审批中', statusList: [4, 5] },
  { name: '已驳回', statusList: [11, 12] },
  { name: '已完工', statusList: [3] },
  { name: '异常完工', statusList: [8] },
]

export const statusArray = codes([
  [0, '待派工', 'amber'],
  [1, '维修待派工', 'amber'],
  [2, '已派工', 'blue'],
  [3, '已完工', 'green'],
  [4, '完工-审批中', 'amber'],
  [5, '异常完工-审批中', 'amber'],
  [8, '异常完工', 'red'],
  [10, '待分配', 'amber'],
  [11, '完工审批-已驳回', 'red'],
  [12, '异常完工-已驳回', 'red'],
  [13, '维修已派工', 'blue'],
])

export const maintenanceType = codes([
  [0, '自行不报单维修'],
  [1, '服务站维修'],
  [2, '自行报单维修'],
])

/** Whether a category is one of the patrols. */
export const isXunJian = (category: number, side: Side) =>
  category >= 4 && category <= (side === 'factory' ? 9 : 8)
