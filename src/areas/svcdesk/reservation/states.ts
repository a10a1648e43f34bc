import { serviceTypes, type ReservationOrder } from '@/api/svcdesk/reservation'
import { codes } from '@/utils/codes'

export const statuses = codes([
  ['RESERVED', '已预约'],
  ['TRANSFERRED', '已转单'],
  ['PROCESSING', '处理中', 'blue'],
  ['CANCELED', '异常完工', 'red'],
  ['COMPLETED', '已完工', 'green'],
])

export const serviceName = ({ serviceType }: ReservationOrder) =>
  serviceType === serviceTypes.maintenance ? '到店保养' : '到店维修'
