import { serviceTypes } from '@/api/svcdesk/reservation'
import { issueStates, issueStatusNames, orderFilters, terminals } from '@/api/svcdesk/workOrders'
import { codes } from '@/utils/codes'

/** The toast of a failure without a message from the server. */
export const timedOut = '网络超时'

/** The states of a work order, without those that a page doesn't know. */
export const statusesWithout = (...unknown: number[]) => ({
  tag: (code?: number) => issueStatusNames.tag(unknown.includes(code!) ? undefined : code),
})

export const exclusiveStatus = statusesWithout(issueStates.delayAsked)

export const serviceNames = codes([
  [serviceTypes.repair, '到店维修'],
  [serviceTypes.maintenance, '到店保养'],
])

/** The tabs of the lists of own, assisted and exclusive orders. */
export const orderStatusTab = [
  { name: '全部', value: orderFilters.all },
  { name: '待处理', value: orderFilters.open },
  { name: '已关闭', value: orderFilters.closed },
  { name: '申诉中', value: orderFilters.inAppeal },
  { name: '申诉完成', value: orderFilters.appealDecided },
  { name: '延期关闭', value: orderFilters.delayed },
  { name: '延期申请中', value: orderFilters.delayAsked },
]

export const sourceArr = codes([
  [1, 'Korvel卡车APP'],
  [2, 'Korvel卡车商家版APP'],
  [3, 'Korvel商家管理平台'],
  [4, '后台业务管理系统'],
  [terminals.hotline, '400系统'],
  [terminals.exclusive, '专属服务'],
])
