import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import type { PlanCustomer } from '@/api/monthPlans'
import { settledCount, sumOf, type RowForm } from '@/features/monthPlans/rows'
import type { Check } from '@/kit/form/useSubmit'
import { isEmpty } from '@/utils/form'

/** A month's weeks from Monday to Sunday, the last first. A first week with fewer than five days isn't one. */
export function weeksOf(month: string) {
  const first = dayjs(month).startOf('month')
  if (!first.isValid()) return []
  const firstSunday = 1 + ((7 - first.day()) % 7)
  return range(firstSunday < 5 ? firstSunday + 7 : firstSunday, first.daysInMonth() + 7, 7)
    .map(sunday => Math.min(sunday, first.daysInMonth()))
    .map((day, index) => ({ dicCode: index + 1, dicValue: `第${index + 1}周（${day}号之前）`, day }))
    .toReversed()
}

export const remainOrderNum = (row: PlanCustomer) => Math.max(0, Number(row.totalBuyNum) - settledCount(row))

const isMissing = (value: unknown) => !Number(value)

export const demandChecks = (row: RowForm): Check[] => [
  [!row.customerId || !row.customerName, '请选择目标客户'],
  [isEmpty(row.goal), '请输入销售目标台数'],
  [isEmpty(row.visitFrequencyNum) || Number(row.visitFrequencyNum) === -1, '请选择计划拜访次数'],
  [row.needCompanyLeader === -1, '请选择是否需要领导协助拜访'],
  [!row.sceneType, '请选择场景类型'],
  [row.haveOrder === 1 && isMissing(row.haveOrderNum), '请输入已成单台数'],
  [row.lostOrder === 1 && !row.lostOrderBrand, '请选择丢单品牌'],
  [row.lostOrder === 1 && isMissing(row.lostOrderNum), '请输入丢单台数'],
  [!row.buyMonth, '请选择客户预计购车时间'],
  ...row.intentionList.flatMap((truck): Check[] => [
    [!truck.predictBuyCarName, '请选择需求车型'],
    [isEmpty(truck.buyNum), '请输入购车数量'],
    [isEmpty(truck.goal), '请输入销售目标'],
  ]),
  [Number(row.goal) !== sumOf(row.intentionList, 'goal'), '该客户下的销售目标与车型的销售目标总数不一致'],
  [sumOf(row.intentionList, 'buyNum') !== remainOrderNum(row), '需求车型购车数量总和需等于待满足需求台数'],
]

export const addsUp = (row: RowForm) =>
  sumOf(row.intentionList, 'buyNum') + settledCount(row) === Number(row.totalBuyNum)

const withStationChecks = (row: RowForm): Check[] => [
  [row.meetRequire === -1, '请选择是否满足场景需求'],
  [isMissing(row.stationCount), '请输入充换电站数量'],
  [isMissing(row.chargingGunCount), '请输入充电枪数量'],
  [row.meetRequire === 0 && !row.nextPlan, '请输入下一步计划'],
]

const withoutStationChecks = (row: RowForm): Check[] => [
  [row.haveStationPlan === -1, '请选择是否有建站计划'],
  [
    row.haveStationPlan === 1 && (row.haveStationPlanDetail ?? '').length < 50,
    '请输入客户近期建充换电站计划描述（不少于50个字）',
  ],
]

export const transportChecks = (row: RowForm): Check[] => [
  [isMissing(row.transportScale), '请输入运力规模'],
  [isMissing(row.onewayMileage), '请输入单程路线距离'],
  [!row.transportDesc, '请输入客户运力规模及缺口详情描述'],
  [row.haveStation === -1, '请选择运营场景内是否存在充换电站'],
  ...(row.haveStation === 1 ? withStationChecks(row) : withoutStationChecks(row)),
]
