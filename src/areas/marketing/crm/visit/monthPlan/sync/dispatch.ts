import { pick } from 'es-toolkit'
import { unanswered, customerTypes } from '@/api/customerBook'
import type { DispatchCustomerSummary, DispatchDemandLine } from '@/api/marketing/monthPlans'
import { optTypes, trucksOf, type PlanCustomer, type PlanIntention } from '@/api/monthPlans'
import { handOver } from '@/kit/page/handOver'
import type { Check } from '@/utils/checks'
import { codes } from '@/utils/codes'
import { isEmpty } from '@/utils/form'

/** The completed customer that the form hands back to the list. */
export const syncCustomerItem = handOver<{ params: PlanCustomer }>('syncCustomerItem')

export const fleetBands = codes([
  ['ABOVE_50', '50台以上'],
  ['FROM_30_TO_50', '30-50台'],
  ['FROM_20_TO_30', '20-30台'],
  ['FROM_10_TO_20', '10-20台'],
  ['FROM_5_TO_10', '5-10台'],
  ['BELOW_5', '5台以下'],
])

const typeNames = codes([
  [customerTypes.A, 'A类'],
  [customerTypes.V, 'V类'],
  [customerTypes.P, 'P类'],
])

const truckOf = (line: DispatchDemandLine): PlanIntention => ({
  optType: optTypes.added,
  predictBuyCarId: line.hostCode ?? '',
  predictBuyCarName: line.carModelName ?? '',
  buyNum: line.demandQuantity,
  goal: line.demandQuantity,
  vehicleSalesMode: line.orderType,
  vehicleSalesModeName: line.orderTypeName ?? '',
  weeklyPlan: line.weeklyPlan ?? '',
  weeklyPlanName: line.weeklyPlanName ?? '',
  week: Number(/^WEEK_([1-5])$/.exec(line.weeklyPlan ?? '')?.[1]) || '',
  day: '',
})

export function planRowOf(summary: DispatchCustomerSummary, buyMonth: string): PlanCustomer {
  const { totalDemandQuantity: demand = 0, cumulativePurchaseQuantity: bought = 0 } = summary
  return {
    ...pick(summary, [
      'customerId',
      'customerName',
      'sceneType',
      'sceneTypeName',
      'customerCate',
      'customerCateName',
      'customerProperty',
      'customerPropertyName',
    ]),
    typeLevelName: summary.customerTypeName ?? '',
    typeName: typeNames.text(summary.customerType),
    totalBuyNum: demand,
    buyNum: demand,
    goal: demand,
    deliverAccrue: bought,
    deliverNum: bought,
    buyMonth,
    isSyncOrderCustomer: '1',
    intentionList: summary.detailList.map(truckOf),
  }
}

/** A missing answer: the form shows `message`, and the list names `item`. Without an `item`, only the form checks. */
type Gap = [isOpen: unknown, message: string, item?: string]

export const gapsOf = (row: PlanCustomer): Gap[] => [
  [!(Number(row.visitFrequencyNum) > 0), '请选择月拜访次数', '月拜访次数'],
  [row.needCompanyLeader === unanswered, '请选择需领导协助', '需领导协助'],
  [row.haveOrder === unanswered, '请选择是否成单', '是否成单'],
  [row.haveOrder === 1 && !Number(row.haveOrderNum), '请输入成单台数', '成单台数'],
  [row.haveStation === 1 && isEmpty(row.stationCount), '请输入充换电站数量'],
  [row.haveStation === 1 && isEmpty(row.chargingGunCount), '请输入充电枪数量'],
  [row.haveStationPlan === 1 && !row.haveStationPlanDetail, '请输入建站计划详情'],
  [row.meetRequire === 0 && isEmpty(row.nextPlan), '请输入下一步计划'],
  [!row.buyMonth, '需求月份不能为空', '需求月份'],
  [!trucksOf(row).length, '需求车型不能为空', '需求车型'],
  ...trucksOf(row).flatMap((truck): Gap[] => [
    [!truck.predictBuyCarName, '需求车型不能为空', '需求车型'],
    [isEmpty(truck.buyNum), '请输入需求台数', '需求台数'],
    [isEmpty(truck.goal), '销售目标不能为空', '销售目标'],
  ]),
]

export type SyncRow = DispatchCustomerSummary & { formData?: PlanCustomer }

/** The checks before the list is submitted. */
export function syncChecks(rows: SyncRow[]): Check[] {
  const open = rows.filter(row => !row.formData).length
  return [
    [open, `还有 ${open} 个客户未完善信息，请点击【去完善】填写后再同步`],
    ...rows.flatMap(({ customerName, formData }) =>
      (formData ? gapsOf(formData) : []).map(([isOpen, , item]): Check => [
        isOpen && item,
        `【${customerName}】的${item}未填写完整，请点击【去完善】补充后再同步`,
      ]),
    ),
  ]
}
