import { codes } from '@/utils/codes'

export const statuses = codes([
  ['RESERVED', '已预约'],
  ['TRANSFERRED', '已转单'],
  ['PROCESSING', '处理中', 'green'],
  ['CANCELED', '异常完工', 'grey'],
  ['COMPLETED', '已完工', 'blue'],
])
