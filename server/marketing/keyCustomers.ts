import { partition, sumBy } from 'es-toolkit'
import { anyOf, branchHeads, provinceManagers } from '@/api/audience'
import {
  getCompanySum,
  getKeyCustomerList,
  getProvinceList,
  getProvinceSum,
  getRecommendCustomerList,
  keyKinds,
  postRecommendCustomer,
  removeKeyCustomer,
  type GradeSum,
  type KeyCustomerRow,
  type KeyKind,
} from '@/api/marketing/keyCustomers'
import { planStatuses } from '@/api/monthPlans'
import { inMonths } from '@server/core/clock'
import { collection } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { isApproved, monthOf, withNames } from './monthPlans/plans'
import { salesMarket } from './salesCustomers'
import { regionsOf, salesPeople, salesUnits, unitOf, unitsManagedBy } from './salesOrganisation'
import { salesPlans } from './salesPlans'

/** The rows of plans that have been chosen as key customers, by the province or also by the branch. */
export const keyCustomers = collection<{ rowId: number; type: KeyKind }>('keyCustomers', () =>
  salesPlans.plans
    .demo(plan => isApproved(plan) && plan.month === inMonths(-1))
    .flatMap(plan =>
      plan.rows
        .slice(0, 2)
        .map(({ id: rowId }, nth) => ({ rowId, type: nth ? keyKinds.important : keyKinds.key })),
    ),
)

const choosers = anyOf(provinceManagers, branchHeads)
const choiceOf = (rowId: number) => keyCustomers.where('rowId', rowId).at(0)

function choose(rowId: number, type: KeyKind) {
  keyCustomers.upsert(choiceOf(rowId), { rowId, type })
}

// When two rows of a plan become one, the higher choice stays.
salesPlans.onJoin.push((goneId, intoId) => {
  const gone = choiceOf(goneId)
  if (!gone) return
  if (gone.type > (choiceOf(intoId)?.type ?? 0)) choose(intoId, gone.type)
  keyCustomers.remove(gone.id)
})

/**
 * The level that has chosen a row last: its province, and then its branch. Rows outside all provinces begin with the
 * branch.
 */
const rankOf = ({ id, deptId, companyId }: KeyCustomerRow) =>
  choiceOf(id)?.type ?? (deptId === companyId ? keyKinds.important : 0)

/** The month for its digits: "202605" is "2026-05". */
const monthFromDigits = (month: string) => monthOf(`${month.slice(0, 4)}-${month.slice(4)}`)

/** The provinces, or the branches, for which the user chooses. */
function areasOf(type: KeyKind, { member }: Call) {
  const areas = salesUnits.all(
    one => one.managerIds.includes(member.id) && !one.parentId === (type === keyKinds.key),
  )
  refuseUnless(areas.length, '您无权设定该类客户', 403)
  return areas
}

/** The rows of submitted plans in the user's area, of one month or of all. */
function plannedRows(type: KeyKind, month: string | undefined, call: Call): KeyCustomerRow[] {
  const areaIds = areasOf(type, call).map(one => one.id)
  return salesPlans.plans
    .all(
      plan => (!month || plan.month === month) && (isApproved(plan) || plan.status === planStatuses.waiting),
    )
    .flatMap(({ id: visitPlanId, memberId, rows }) => {
      const unit = unitOf(memberId)
      if (!unit || !areaIds.some(id => id === unit.id || id === unit.parentId)) return []
      const planner = {
        visitPlanId,
        bigCustomerManager: `${unit.name}-${nameOf(memberId)}`,
        bigCustomerManagerId: memberId,
        deptId: unit.id,
        companyId: unit.parentId ?? unit.id,
      }
      return withNames(salesMarket, rows).map(row => ({ ...row, ...planner, visitPlanCustomerId: row.id }))
    })
}

/** The rows to choose from: for a province those that nobody has chosen, for a branch the choice of its provinces. */
const candidateRows = (type: KeyKind, month: string, call: Call) =>
  plannedRows(type, monthFromDigits(month), call).filter(row => rankOf(row) === type - 1)

/** The rows that the user's level has chosen, also those that the level above has chosen since. */
const chosenRows = (type: KeyKind, month: string | undefined, call: Call) =>
  plannedRows(type, month, call).filter(row => rankOf(row) >= type)

serve(getRecommendCustomerList, choosers, ({ type, buyMonth, ...page }, call) =>
  pageOf(candidateRows(type, buyMonth, call), page),
)

serve(getProvinceList, branchHeads, ({ parentId, ...page }, { member }) => {
  const provinces = salesUnits.all(one => one.parentId === parentId && unitsManagedBy(member.id).has(one.id))
  return pageOf(provinces, page, ({ id, name }) => ({ name, deptId: id }))
})

serve(postRecommendCustomer, choosers, ({ type, month, ...sent }, call) => {
  const offered = new Set(candidateRows(type, month, call).map(row => row.id))
  const ids = (type === keyKinds.key ? sent.recommendImportCustomerIds : sent.visitPlanCustomerIdList) ?? []
  refuseUnless(ids.length, '请选择设定重点客户')
  for (const rowId of ids) {
    refuseUnless(offered.delete(rowId), '所选客户有变动，请重新选择')
    choose(rowId, type)
  }
})

/** The sum over all rows, and over those with the best grade of each kind. */
function gradeSum(rows: KeyCustomerRow[], count: (row: KeyCustomerRow) => number): GradeSum {
  const best = (kind: string) => sumBy(rows, row => (row.typeLevelName === `${kind}S` ? count(row) : 0))
  return {
    totalCount: sumBy(rows, count),
    alevelCount: best('A'),
    vlevelCount: best('V'),
    plevelCount: best('P'),
  }
}

serve(getKeyCustomerList, choosers, ({ type, buyMonth, ...page }, call) => {
  const rows = chosenRows(type, monthFromDigits(buyMonth), call)
  return {
    ...pageOf(rows, page),
    importantCustomerSum: gradeSum(rows, () => 1),
    buyNumCustomerSum: gradeSum(rows, row => Number(row.buyNum)),
  }
})

serve(removeKeyCustomer, choosers, ({ type, id }, call) => {
  const row = chosenRows(type, undefined, call).find(one => one.id === id)
  refuseUnless(row, '该客户不在名录中')
  if (type === keyKinds.key) return choose(id, keyKinds.important)
  const choice = choiceOf(id)!
  refuseUnless(choice.type === keyKinds.important, '该客户已是分公司的关键客户，请先联系分公司移除')
  keyCustomers.remove(choice.id)
})

const namesOf = (some: { name: string }[]) => some.map(one => one.name).join()
const demandIn = (month: string, rows: KeyCustomerRow[]) =>
  rows.filter(row => row.buyMonth?.startsWith(month)).length

serve(getProvinceSum, provinceManagers, ({ buyMonth }, call) => {
  const month = monthFromDigits(buyMonth)
  const areas = areasOf(keyKinds.important, call)
  const rows = plannedRows(keyKinds.important, month, call)
  const planners = new Set(rows.map(row => row.bigCustomerManagerId))
  const missing = salesPeople(new Set(areas.map(one => one.id))).filter(
    ({ id }) => id !== call.member.id && !planners.has(id),
  )
  return {
    areaName: namesOf(areas),
    processedEmployeeCount: planners.size,
    targetCustomerCount: rows.length,
    curMonthCustomerCount: demandIn(month, rows),
    nextMonthCustomerCount: demandIn(inMonths(1, month), rows),
    unProcessedEmployeeCount: missing.length,
    unProcessedEmployeeNames: namesOf(missing),
  }
})

serve(getCompanySum, branchHeads, ({ buyMonth }, call) => {
  const month = monthFromDigits(buyMonth)
  const areas = areasOf(keyKinds.key, call)
  const rows = plannedRows(keyKinds.key, month, call).filter(row => rankOf(row) >= keyKinds.important)
  // A branch without provinces counts as a province.
  const provinces = areas.flatMap(area => {
    const parts = regionsOf(area)
    return parts.length ? parts : area
  })
  const [done, missing] = partition(provinces, ({ id }) => rows.some(row => row.deptId === id))
  return {
    areaName: namesOf(areas),
    processedProvinceAreaCount: done.length,
    importantCustomerCount: rows.length,
    curMonthImportantCustomerCount: demandIn(month, rows),
    nextMonthImportantCustomerCount: demandIn(inMonths(1, month), rows),
    unProcessedProvinceAreaCount: missing.length,
    unProcessedProvinceAreaNames: namesOf(missing),
  }
})
