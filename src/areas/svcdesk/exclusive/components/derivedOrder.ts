import type { CaredTruck } from '@/api/svcdesk/exclusive'
import { terminals } from '@/api/svcdesk/workOrders'

/** The fields that all derived orders have in common. */
export const fromExclusive = { systemCode: 'exclusive', terminalId: terminals.exclusive } as const

export const orderText = (
  problem: string,
  { position, modelName, deliverDate, deviceCode }: Partial<CaredTruck> = {},
) =>
  [
    `【所在区域】: ${position ?? ''}`,
    `【购车时间】：${modelName ?? ''} ${deliverDate ?? ''}`,
    `【客户问题】: ${problem}`,
    `【车架号】: ${deviceCode ?? ''}`,
  ].join('\n')
