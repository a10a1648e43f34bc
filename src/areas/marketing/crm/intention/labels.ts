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
