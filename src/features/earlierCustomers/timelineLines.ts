import type { TimelineRow } from '@/api/earlierCustomers'

interface Wording {
  /** Stands before a visit's summary. Without it the summary isn't shown. */
  remark?: string
  statuses: Record<number, string>
  otherwise: string
}

const statuses = { 0: '暂未开始拜访', 2: '拜访正在进行', 3: '拜访已完成' }
const withCancelled = { ...statuses, 4: '拜访已取消' }

const wordings = {
  customer: { statuses: { ...statuses, 1: '拜访已出发' }, otherwise: '暂无拜访记录' },
  stages: { remark: '拜访内容：', statuses: withCancelled, otherwise: '暂无拜访记录' },
  visit: { remark: '备注：', statuses: withCancelled, otherwise: '暂无意向' },
}

export type TimelineVariant = keyof typeof wordings

/** Returns the lines below a visit's time. `buyTime` is the text of its `predictBuyTime`. */
export function timelineLines(row: TimelineRow, variant: TimelineVariant, buyTime: string) {
  const wording: Wording = wordings[variant]
  const trucks = row.intentionTruckRefList?.map(
    one => `车型：${one.predictBuyCarName}，数量：${one.buyNum}台`,
  )
  return [
    ...(wording.remark && row.visitedRemark ? [wording.remark + row.visitedRemark] : []),
    ...(trucks
      ? [...trucks, `预计购车时间：${buyTime}`]
      : [wording.statuses[row.visitStatus] ?? wording.otherwise]),
  ]
}
