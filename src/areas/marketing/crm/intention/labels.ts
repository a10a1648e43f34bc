import { visitStatuses } from '@/api/visits'
import { codes } from '@/utils/codes'

export const intentionStatus = codes([
  [0, '待拜访', 'amber'],
  [1, '已购车', 'green'],
  [2, '已取消', 'grey'],
])
export const intentionSource = codes([
  ['activity', '活动'],
  ['visit', '拜访'],
  ['customer', '客户'],
])

/** A completed visit needs no state: its card tells what came of it. */
export const visitState = codes([
  [visitStatuses.planned, '未开始', 'grey'],
  [visitStatuses.departed, '进行中', 'blue'],
  [visitStatuses.started, '进行中', 'blue'],
  [visitStatuses.cancelled, '已取消', 'grey'],
  [visitStatuses.expired, '已过期', 'grey'],
])
