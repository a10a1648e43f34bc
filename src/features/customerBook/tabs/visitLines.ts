/*
 * A past visit becomes an ordered list of labels with values, ready to be shown one below the
 * other. `linesOf` picks the layout by the visit's version, and both layouts use `withValue` to
 * leave out what wasn't filled in. The order of the array literals is the order of the lines.
 */
import type { PastVisit } from '@/api/customerBook'
import { visitTypes } from '@/api/visits'

/** A label with its value. A heading has no value. */
export type Line = [label: string, value?: string | number]

/**
 * Drops undefined and empty texts, but also the number 0. The rows for trucks and goals aren't
 * passed through here, so they stay even without a value.
 */
const withValue = (lines: Line[]) => lines.filter(([, value]) => value)

/** Returns the number of an entry, if there are several. */
const nth = (list: unknown[], index: number) => (list.length > 1 ? index + 1 : '')

function linesOfVersionOne(visit: PastVisit): Line[] {
  const { intention, goalList = [], harvest, nextStepsTime, nextStepsContent, visitedRemark } = visit
  // Only a flag of exactly 0 hides the trucks. A missing flag still shows them.
  const trucks = intention?.demandFlag === 0 ? [] : (intention?.intentionTruckRef ?? [])
  // Time and content share one line. If just the content '报价' is there, the time counts as empty
  // text and the two no-break spaces still precede it. With neither, the line is dropped.
  const nextSteps = [nextStepsTime, nextStepsContent]
  return [
    ...trucks.flatMap(({ predictBuyCarName, buyNum }, index): Line[] => [
      [`车型${nth(trucks, index)}：`, predictBuyCarName],
      ['数量：', buyNum],
    ]),
    ...withValue([['预计购车时间：', intention?.demandFlag === 0 ? '' : intention?.predictBuyTime]]),
    ...goalList.flatMap(({ goal, feedBack }, index): Line[] => [
      [`目的${nth(goalList, index)}：`, goal],
      ...withValue([['结果与反馈：', feedBack]]),
    ]),
    ...withValue([
      ['收获：', harvest],
      ['下一步措施：', nextSteps.some(Boolean) ? nextSteps.map(text => text ?? '').join('\u00a0\u00a0') : ''],
    ]),
    visitedRemark ? ['今日拜访总结：', visitedRemark] : ['暂无拜访内容'],
  ]
}

/** Returns the lines of a past visit. Visits of version 1 have their own. */
export function linesOf(visit: PastVisit): Line[] {
  if (visit.version === 1) return linesOfVersionOne(visit)
  const { goalList = [], visitType, visitedRemarkMap: summary = {} } = visit
  // Filtered ahead of the result because their number decides on the heading: without findings
  // there is no heading either.
  const findings = withValue([
    ['产品问题：', summary.productProblem],
    ['经营堵点：', summary.businessBottleneck],
    ['未来订单：', summary.futureOrder],
    ['其他：', summary.other],
  ])
  return [
    ...withValue([
      ['目的：', goalList.map(({ goal }) => goal).join('、')],
      ['拜访内容：', visit.visitContent],
      ['下一步措施时间：', visit.nextStepsTime],
      ['具体措施：', visit.nextStepsContent],
      ['收获：', visit.harvest],
      ['今日拜访总结：', visitType === visitTypes.phone ? summary.visitedRemark : ''],
    ]),
    ...(findings.length ? [['今日拜访总结'] as Line, ...findings] : []),
  ]
}
