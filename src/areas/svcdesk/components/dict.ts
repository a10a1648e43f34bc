import { issueStatusNames, terminals } from '@/api/svcdesk/workOrders'
import type { Tone } from '@/runtime/pages'
import { codes } from '@/utils/codes'

/** What a failure without the server's words is called throughout the service centre. */
export const timedOut = '网络超时'

const tones: Record<number, Tone> = { 3: 'blue', 7: 'green', 8: 'blue', 9: 'red', 10: 'green' }

/** The states of a work order, without those that a page doesn't know. */
export const statusesWithout = (...unknown: number[]) =>
  codes(
    Object.entries(issueStatusNames)
      .map(([code, text]) => [Number(code), text, tones[Number(code)]] as const)
      .filter(([code]) => !unknown.includes(code)),
  )

export const orderStatus = statusesWithout()
export const exclusiveStatus = statusesWithout(10)

/** These are codes of the lists' filter: 5 and 6 bring the orders in the states 7 and 8. */
export const orderStatusTab = [
  { name: '全部', value: 0 },
  { name: '待处理', value: 1 },
  { name: '已关闭', value: 3 },
  { name: '申诉中', value: 5 },
  { name: '申诉完成', value: 6 },
  { name: '延期关闭', value: 9 },
  { name: '延期申请中', value: 10 },
]

export const sourceArr = codes([
  [1, 'Korvel卡车APP'],
  [2, 'Korvel卡车商家版APP'],
  [3, 'Korvel商家管理平台'],
  [4, '后台业务管理系统'],
  [terminals.hotline, '400系统'],
  [terminals.exclusive, '专属服务'],
])
