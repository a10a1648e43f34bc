import {
  limitChecks,
  planInputNames,
  planLabels,
  type CostCalcRecord,
  type PlanInput,
  type PlanInputs,
} from '@/api/marketing/capacityCalculation'
import { handOver } from '@/kit/page/handOver'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { decimalText, exactNumber } from '@/utils/number'
import { inputSections, type Field } from './rows'

declare module '@/runtime/emitter' {
  interface AppEvents {
    capacityPlanDeleted: number
  }
}

/** A saved plan that the results or the history hand back to the form. */
export const needGetProgrammeData = handOver<{ id: number; type: 'copy' | 'edit' }>('needGetProgrammeData')

export const formatterPositiveNumbers = (typed: string) => decimalText(typed.replace(/^\D+/, ''), 2)
const wholeFrom = (least: number) => (typed: string) =>
  parseInt(typed, 10) >= least ? String(parseInt(typed, 10)) : ''
export const formatterPositiveInteger = wholeFrom(1)
export const formatterPositiveInteger2 = wholeFrom(0)

export const wholeFormatters: Partial<Record<Field, (typed: string) => string>> = {
  truckQuantity: formatterPositiveInteger,
  payCycle: formatterPositiveInteger,
  trailerPayCycle: formatterPositiveInteger2,
  runDayOfMonth: formatterPositiveInteger,
  stationNum: formatterPositiveInteger2,
  managerNum: formatterPositiveInteger2,
}

export type PlanForm = Record<Field, string>

const defaults = {
  downRatio: 15,
  annualRate: 8,
  payCycle: 36,
  maintenanceCost: 500,
  tireReplacementCost: 2000,
  riskPreparation: 500,
}
const fields: Field[] = [
  'projectTitle',
  'truckModelCarId',
  ...inputSections.flatMap(({ rows }) => rows.map(({ code }) => code)),
]

export const formOf = (plan: Partial<CostCalcRecord> = defaults) =>
  Object.fromEntries(fields.map(field => [field, String(plan[field] ?? '')])) as PlanForm

/** A trailer that is paid in full needs no rate and no period. */
export const isRequired = (field: Field, form: PlanForm) =>
  !['trailerAnnualRate', 'trailerPayCycle'].includes(field) || Number(form.trailerDownRatio) < 100

export const lacks = (field: PlanInput, form: PlanForm) => form[field] === '' && isRequired(field, form)

export function checksOf(form: PlanForm): Check[] {
  const [quantity, ...others] = planInputNames.map((field): Check => [
    lacks(field, form),
    `请输入${planLabels[field]}`,
  ])
  return [
    [isEmpty(form.projectTitle), '请输入方案名称'],
    quantity,
    [!form.truckModelCarId, '请选择意向车型'],
    ...others,
    ...limitChecks(form),
  ]
}

export const inputsOf = (form: PlanForm): PlanInputs => ({
  ...(Object.fromEntries(planInputNames.map(field => [field, Number(form[field])])) as Record<
    PlanInput,
    number
  >),
  projectTitle: form.projectTitle,
  truckModel: form.truckModel,
  truckModelCarId: exactNumber(form.truckModelCarId),
})
