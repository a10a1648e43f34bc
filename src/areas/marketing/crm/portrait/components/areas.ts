import type { PortraitArea, PortraitData, PortraitItem } from '@/api/marketing/scores'
import { cutPoints, grades, scoreToObj, type Indicator } from '@/areas/marketing/crm/components/scores/grades'
import { divide } from '@/utils/money'

/** Portraits begin with this day. */
export const firstDay = '2025-01-01'

export interface Area {
  name: string
  field: PortraitArea
  key: Indicator
  /** The area's part of the total's 100 points. */
  points: number
  items: [field: PortraitItem, name: string][]
}

const result: Area = {
  name: '结果',
  field: 'resultScore',
  key: 'result',
  points: 50,
  items: [
    ['orderCountScore', '签单数量级'],
    ['deliverCountScore', '发车数量级'],
    ['targetCustomerDeliverCoverageRateScore', '发车目标覆盖率'],
    ['targetCustomerDeliverAchieveScore', '发车目标台数达成'],
  ],
}
const diligence: Area = {
  name: '勤奋度',
  field: 'diligenceScore',
  key: 'diligence',
  points: 15,
  items: [
    ['validVisitTimeScore', '有效拜访时长'],
    ['workTagCountScore', '出勤标签'],
  ],
}
const plan: Area = {
  name: '计划相关性',
  field: 'targetAndPlanScore',
  key: 'plan',
  points: 20,
  items: [
    ['visitTargetCustomerCoverageRateScore', '目标客户拜访覆盖率'],
    ['targetCustomerVisitCountArchiveRateScore', '拜访计划次数达成率'],
    ['targetCustomerEnergyRateScore', '目标客户精力占比'],
  ],
}
const execution: Area = {
  name: '执行能力',
  field: 'visitAndProcessScore',
  key: 'execute',
  points: 15,
  items: [
    ['visitDecisionTypeCountScore', '拜访对象及职位'],
    ['visitWriteCompleteCountScore', '拜访内容填写完整度'],
    ['visitWriteValidCountScore', '拜访填写有效性'],
  ],
}

/** The areas, from the top of the page down. */
export const areas = [result, diligence, plan, execution]

export const gradeOf = ({ field, key }: Area, scores: PortraitData) =>
  scoreToObj(scores[field], key, scores.holidayVisitDayCount)

export function pieChartOption(scores: PortraitData) {
  const painted = ({ colorValue }: { colorValue: string }) => ({
    itemStyle: { color: colorValue || undefined },
  })
  const pie = { type: 'pie', label: { show: false }, labelLine: { show: false } }
  const disc = {
    ...pie,
    silent: true,
    radius: [0, '38%'],
    data: [{ name: '', value: 0, ...painted(scoreToObj(scores.processAndResultScore, 'total')) }],
  }
  const ring = {
    ...pie,
    radius: ['40%', '95%'],
    itemStyle: { borderColor: '#fff', borderWidth: 4 },
    data: [plan, execution, diligence, result].map(area => ({
      name: area.name,
      value: area.points,
      ...painted(gradeOf(area, scores)),
    })),
  }
  return { series: [disc, ring] as const }
}

/** The lowest score for each grade, as text. A grade with the same cut point as a better one is never given. */
export function gradeRules(key: Indicator) {
  const cuts = cutPoints[key]
  const reached = cuts.flatMap((cut, place) =>
    cut === cuts[place - 1] ? [] : `${grades[place].text}≥${cut}分`,
  )
  if (key === 'diligence') reached.splice(0, 1, `卓越≥${cuts[0]}分且节假日有拜访`, `优秀≥${cuts[1]}分`)
  return [...reached, `不合格<${cuts[3]}分`].join('，')
}

export interface Rules {
  title: string
  lines: Record<string, string>
}

export const overallRules: Rules = {
  title: '总分得分规则',
  lines: {
    总分: `${areas.map(({ name, points }) => `${name}${points}分`).join(' + ')}。${gradeRules('total')}`,
    ...Object.fromEntries(areas.map(({ name, key }) => [name, gradeRules(key)])),
  },
}

export const itemRules = ({ name, points }: Area, [field, item]: Area['items'][number]): Rules => ({
  title: `${item}得分规则`,
  lines: { 计分: `本项得分计入${name}（满分${points}分）`, 评级: gradeRules(field) },
})

export const calculatePercentage = (part: number, whole: number) => divide(part * 100, whole, 1)
