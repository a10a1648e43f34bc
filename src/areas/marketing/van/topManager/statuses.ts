import { codes } from '@/utils/codes'

export const statuses = codes<number>([
  [0, '已创建', 'grey'],
  [1, '申请确认', 'amber'],
  [2, '生产确认', 'amber'],
  [3, '照片提交', 'blue'],
  [4, '照片审核', 'amber'],
  [5, '照片复核', 'amber'],
  [6, '待领取', 'amber'],
  [7, '已领取', 'grey'],
])

/** As the application's own page words them. */
export const stages = codes([
  [1, '上装申请审核', 'amber'],
  [2, '上装生产确认', 'amber'],
  [3, '上装照片提交'],
  [4, '上装照片审核', 'amber'],
  [5, '上装照片复核', 'amber'],
  [6, '待领取', 'amber'],
  [7, '已领取', 'grey'],
])

export const sources = codes([
  [1, 'Korvel卡车APP'],
  [2, 'Korvel卡车商家版APP'],
  [3, 'Korvel商家管理平台'],
  [4, '后台业务管理系统'],
  [10, '400系统'],
])
