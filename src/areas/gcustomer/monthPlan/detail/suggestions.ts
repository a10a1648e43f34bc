import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import type { PlanCustomer } from '@/api/monthPlans'

type Target = Pick<PlanCustomer, 'buyMonth' | 'visitFrequencyNum'>

const visitsOf = (targets: Target[]) => sumBy(targets, one => Number(one.visitFrequencyNum) || 0)

/** Advice on the target customers of a month, "YYYY-MM". */
export function suggestionsFor(targets: Target[], month: string) {
  const due = targets.filter(one => one.buyMonth?.startsWith(month))
  const name = dayjs(month).format('M月')
  return [
    targets.length < 3 && '目标设定偏少（建议3-5个）',
    targets.length > 5 && '目标设定偏多（建议3-5个）',
    !due.length && `无${name}需求的目标客户（建议至少设置1个）`,
    visitsOf(due) / visitsOf(targets) < 0.6 &&
      `${name}需求的目标客户拜访计划次数占比过少（建议至少占总体的60%以上）`,
  ].filter(text => text !== false)
}
