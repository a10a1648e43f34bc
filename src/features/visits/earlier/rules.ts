import { buyWillChecks, type FlatPoints, type FlatVisitRecord } from '@/api/flatVisits'
import { visitStatuses, visitTypes, type Goal, type VisitRecord } from '@/api/visits'
import { placeChecks } from '@/features/visits/rules'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

// The checks of the cards of versions 1 and 2 and of the flat page. The user is told the first that fails.

export const goalListChecks = (goals: Goal[]): Check[] => [
  [!goals.length, '至少需要填写一个目的'],
  [goals.some(({ goal }) => !goal), '请填写目的'],
]

export const hasHarvest = ({ harvestFlag }: VisitRecord) => harvestFlag === '1'

export const goalResultChecks = (visit: VisitRecord): Check[] => [
  ...visit.goalList.flatMap(({ flag, feedBack }): Check[] => [
    [isEmpty(flag), '请选择目的是否达成'],
    [!feedBack, '请输入结果与反馈'],
  ]),
  [isEmpty(visit.harvestFlag), '请选择是否有收获'],
  [hasHarvest(visit) && !visit.harvest, '请输入收获内容'],
]

export const isNextByPhone = ({ nextVisitType }: VisitRecord) => Number(nextVisitType) === visitTypes.phone

export function nextVisitChecks(visit: VisitRecord): Check[] {
  if (!visit.nextVisit) return []
  const content: Check[] = isNextByPhone(visit)
    ? [[!visit.nextPlanResult, '填写计划拜访内容']]
    : goalListChecks(visit.nextVisitGoalList)
  return [...content, [visit.nextVisit === 1 && !visit.nextVisitType, '请选择拜访方式']]
}

export const measureChecks = ({ nextStepsTime, nextStepsContent }: VisitRecord): Check[] => [
  [!nextStepsTime, '请选择下一步措施时间'],
  [!nextStepsContent, '请填写下一步措施内容'],
]

export const summaryParts = {
  productProblem: '产品问题',
  businessBottleneck: '经营堵点',
  futureOrder: '未来订单',
  other: '其他',
}

export function summaryChecks({ visitedRemarkMap }: VisitRecord): Check[] {
  const parts = Object.entries(summaryParts).map(([field, name]) => ({
    name,
    text: visitedRemarkMap[field as keyof typeof summaryParts],
  }))
  return [
    [parts.every(({ text }) => !text), '请填写至少一项拜访总结'],
    ...parts.map(({ name, text }): Check => [text && text.length < 20, `${name}描述不少于20字`]),
  ]
}

/** A flat visit as its page holds it: the rows edit its `points`, which are flattened for a save. */
export type FlatVisit = FlatVisitRecord & { id: number; points: FlatPoints }

/** Returns whether the user has reached the customer, also in a visit that was cancelled later. A call always has. */
export const hasArrived = ({ visitType, status, points }: FlatVisit) =>
  status > visitStatuses.completed
    ? Number(visitType) === visitTypes.phone || Boolean(points.start.actTime)
    : status >= visitStatuses.started

/** Returns whether the page asks for the purchase intention: in an offline visit from its start on, otherwise always. */
export const asksBuyWill = (visit: FlatVisit) =>
  Number(visit.visitType) !== visitTypes.offline || hasArrived(visit)
export const flatBuyWillChecks = (visit: FlatVisit) => (asksBuyWill(visit) ? buyWillChecks(visit) : [])

/** Returns the checks before the next step. */
export function flatStepChecks(visit: FlatVisit): Check[] {
  const { plan, depart, start, end } = visit.points
  const byStatus: Check[][] = [
    [
      [!visit.planResult, '简要描述拜访计划内容'],
      ...placeChecks(depart, '请选择出发地省市区', '请填写出发地详细地址'),
    ],
    placeChecks(start, '请选择开始拜访地区详省市区', '请填写开始拜访详细地址'),
    placeChecks(end, '请选择结束拜访地区详省市区', '请填写结束拜访详细地址'),
  ]
  const places: Check[] = [
    [!plan.province && !plan.provinceName, '请选择目的地省市区'],
    ...byStatus[visit.status],
  ]
  return [...(Number(visit.visitType) === visitTypes.offline ? places : []), ...flatBuyWillChecks(visit)]
}

export const isFlatUnderWay = ({ status }: FlatVisitRecord) => status < visitStatuses.completed
/** Returns whether the visit is neither cancelled nor expired. */
export const canEditFlat = ({ status }: FlatVisitRecord) => status < visitStatuses.cancelled
