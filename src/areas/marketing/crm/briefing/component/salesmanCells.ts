import type { BriefingSalesmanRow } from '@/api/marketing/briefing'

/** "5 ( 2 / 3 )": a whole, a part of it, and the rest. */
const split = (whole = 0, part = 0) => `${whole} ( ${part} / ${whole - part} )`

/** The cells of a salesman, by their headings. */
export const cellsOf = (row: Partial<BriefingSalesmanRow>) => ({
  排名: row.rank ?? 0,
  姓名: [row.companyName, row.accountName].filter(Boolean).join('-'),
  '总分(结果+计划+过程)': `${row.totalScore ?? 0} ( ${row.resultScore ?? 0}+${row.planScore ?? 0}+${row.processScore ?? 0} )`,
  '月发车(当月/历史)': split(row.saleTotalNum, row.currentDeliverNum),
  '月签单(目标/非目标)': split(row.signTotalNum, row.targetSignNum),
  '精力占比(目标/总拜访)': `${row.score ?? 0}% ( ${row.targetVisitCount ?? 0} / ${row.totalVisitCount ?? 0} )`,
  早出晚归: row.earlyLateCount ?? 0,
  早出早归: row.earlyEarlyCount ?? 0,
  晚出晚归: row.lateLateCount ?? 0,
  '节假日拜访(次/小时)': row.holidayVisitNum ? `${row.holidayVisitNum} / ${row.holidayTotalTime ?? ''}` : '/',
  当日发车: row.saleNum ?? 0,
  当日签单: row.signNum ?? 0,
  旷工: row.haveSkipWorkCount ?? 0,
  工时不足: row.workDurationLackCount ?? 0,
  晚出早归: row.lateEarlyCount ?? 0,
  '丢单(目标/非目标)': row.lostNum ? split(row.lostNum, row.targetLostNum) : '/',
})

/** A heading breaks before its bracket. */
export const salesmanColumns = Object.fromEntries(
  Object.keys(cellsOf({})).map(head => [head, head.replace('(', '\n(')]),
)
