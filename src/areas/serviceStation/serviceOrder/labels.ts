import {
  customerComments,
  type OrderStatus,
  type OrderType,
  type ServiceOrder,
} from '@/api/serviceStation/serviceOrder'
import { codes } from '@/utils/codes'

/** The customer and the number of an order, for a sheet that covers the list. */
export const subjectOf = (order?: ServiceOrder) => order && `${order.contactMan} ${order.orderNo}`

/** The reports of a mechanic on his way, which are the `optType` of `rescue.vue`. */
export const drives = { departure: '1', arrival: '2' }

export const listTypes = codes([
  ['OUT_REPAIR', '外出救援', 'red'],
  ['IN_REPAIR', '到店维修', 'blue'],
  ['IN_MAINTENANCE', '到店保养', 'green'],
  ['TECHNOLOGY_UPGRADE', '技改', 'violet'],
  ['PATROL_INSPECTION', '巡检', 'teal'],
  ['PRE_ACCEPTANCE', '预验收故障单', 'amber'],
  ['ANTIRUST', '防锈故障单', 'amber'],
  ['PATROL_INSPECTION_ERROR', '巡检故障单', 'amber'],
])

export const detailTypes = codes<OrderType>([
  ['OUT_REPAIR', '外出救援'],
  ['IN_REPAIR', '到店维修'],
  ['IN_MAINTENANCE', '到店保养'],
  ['TECHNOLOGY_UPGRADE', '技改单'],
])

/** The order types on the photo pages, where any other type is an emergency. */
export const completionTypes = codes([
  ['IN_REPAIR', '到店维修'],
  ['IN_MAINTENANCE', '到店保养'],
  ['TECHNOLOGY_UPGRADE', '技改单'],
  ['PATROL_INSPECTION', '巡检单'],
  ['PRE_ACCEPTANCE', '预验收故障单'],
  ['PRESENT_SERVICE', '赠送服务'],
  ['PATROL_INSPECTION_ERROR', '巡检故障单'],
])

const states = [
  ['NO_DISPATCHED', '待派工', 'amber'],
  ['DISPATCHED', '已派工', 'blue'],
  ['FINISHED_IN_STATION', '现场完工', 'blue'],
  ['FINISHED', '已完工', 'green'],
  ['ABNORMAL_FINISH_AUDIT', '异常完工审批', 'amber'],
  ['ABNORMAL_FINISH', '异常完工', 'red'],
  ['REFUSED', '已拒绝', 'red'],
  ['CANCELED', '已取消', 'grey'],
] as const
export const listStates = codes([
  ...states,
  ['NO_CONFIRM', '待确定', 'amber'],
  ['NOT_EVALUATE', '待评价', 'amber'],
])
export const detailStates = codes<OrderStatus>([...states, ['NO_CONFIRM', '待确认', 'amber']])

export const warranties = codes([
  ['IN_WARRANTY', '保内'],
  ['OUT_WARRANTY', '保外', 'amber'],
])

export const commentMap = codes([
  [customerComments.unknown, '未知'],
  [customerComments.satisfied, '满意'],
  [customerComments.dissatisfied, '不满意'],
])
