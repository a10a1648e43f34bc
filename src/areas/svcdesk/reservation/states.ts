import { serviceTypes, type ReservationOrder } from '@/api/svcdesk/reservation'
import { codes } from '@/utils/codes'

export const statuses = codes([
  ['RESERVED', '已预约'],
  ['TRANSFERRED', '已转单'],
  ['PROCESSING', '处理中', 'green'],
  ['CANCELED', '异常完工', 'grey'],
  ['COMPLETED', '已完工', 'blue'],
])

export const serviceName = ({ serviceType }: ReservationOrder) =>
  serviceType === serviceTypes.maintenance ? '到店保养' : '到店维修'
