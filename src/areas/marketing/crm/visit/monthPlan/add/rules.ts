import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import { unanswered } from '@/api/customerBook'
import { orderChecks, sumCheck, truckChecks } from '@/features/monthPlans/demand'
import { truckSum, type RowForm } from '@/features/monthPlans/rows'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

/**
 * The weeks of a month from Monday to Sunday, the last first. A first week of fewer than five days belongs to the next one.
 */
export function weeksOf(month: string) {
  const first = dayjs(month).startOf('month')
  if (!first.isValid()) return []
  const firstSunday = 1 + ((7 - first.day()) % 7)
  return range(firstSunday < 5 ? firstSunday + 7 : firstSunday, first.daysInMonth() + 7, 7)
    .map(sunday => Math.min(sunday, first.daysInMonth()))
    .map((day, index) => ({ dicCode: index + 1, dicValue: `第${index + 1}周（${day}号之前）`, day }))
    .toReversed()
}

export const demandChecks = (row: RowForm): Check[] => [
  [!row.customerId || !row.customerName, '请选择目标客户'],
  [isEmpty(row.goal), '请输入销售目标台数'],
  [isEmpty(row.visitFrequencyNum) || Number(row.visitFrequencyNum) === -1, '请选择计划拜访次数'],
  [row.needCompanyLeader === unanswered, '请选择是否需要领导协助拜访', '需领导协助'],
  [!row.sceneType, '请选择场景类型'],
  ...orderChecks(row),
  ...row.intentionList.flatMap((truck): Check[] => [
    ...truckChecks(truck),
    [isEmpty(truck.goal), '请输入销售目标'],
  ]),
  [Number(row.goal) !== truckSum(row.intentionList, 'goal'), '该客户下的销售目标与车型的销售目标总数不一致'],
  sumCheck(row),
]
