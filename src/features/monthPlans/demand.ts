import { unanswered } from '@/api/customerBook'
import type { PlanCustomer, PlanIntention } from '@/api/monthPlans'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { settledCount, truckSum, type RowForm } from './rows'

// The checks of the form for a target row that all markets share.

/** Returns the number of trucks that the customer still needs. */
export const remainOrderNum = (row: PlanCustomer) => Math.max(0, Number(row.totalBuyNum) - settledCount(row))

const isMissing = (value: unknown) => !Number(value)

export const orderChecks = (row: RowForm): Check[] => [
  [row.haveOrder === 1 && isMissing(row.haveOrderNum), '请输入已成单台数'],
  [row.lostOrder === 1 && !row.lostOrderBrand, '请选择丢单品牌'],
  [row.lostOrder === 1 && isMissing(row.lostOrderNum), '请输入丢单台数'],
  [!row.buyMonth, '请选择客户预计购车时间'],
]

export const truckChecks = (truck: PlanIntention): Check[] => [
  [!truck.predictBuyCarName, '请选择需求车型'],
  [isEmpty(truck.buyNum), '请输入购车数量'],
]

export const sumCheck = (row: RowForm): Check => [
  truckSum(row.intentionList, 'buyNum') !== remainOrderNum(row),
  '需求车型购车数量总和需等于待满足需求台数',
]

/** Returns whether won, lost and needed trucks add up to the demand. `sumCheck` also lets more won or lost ones pass. */
export const addsUp = (row: RowForm) =>
  truckSum(row.intentionList, 'buyNum') + settledCount(row) === Number(row.totalBuyNum)

const withStationChecks = (row: RowForm): Check[] => [
  [row.meetRequire === unanswered, '请选择是否满足场景需求'],
  [isMissing(row.stationCount), '请输入充换电站数量'],
  [isMissing(row.chargingGunCount), '请输入充电枪数量'],
  [row.meetRequire === 0 && isEmpty(row.nextPlan), '请输入下一步计划'],
]

const withoutStationChecks = (row: RowForm): Check[] => [
  [row.haveStationPlan === unanswered, '请选择是否有建站计划'],
  [
    row.haveStationPlan === 1 && (row.haveStationPlanDetail ?? '').length < 50,
    '请输入客户近期建充换电站计划描述（不少于50个字）',
  ],
]

export const transportChecks = (row: RowForm): Check[] => [
  [isMissing(row.transportScale), '请输入运力规模'],
  [isMissing(row.onewayMileage), '请输入单程路线距离'],
  [isEmpty(row.transportDesc), '请输入客户运力规模及缺口详情描述'],
  [row.haveStation === unanswered, '请选择运营场景内是否存在充换电站'],
  ...(row.haveStation === 1 ? withStationChecks(row) : withoutStationChecks(row)),
]
