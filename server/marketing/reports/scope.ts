import type { Stored } from '@server/core/database'
import { nameOf } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import { readsWorkOf } from '@server/marketing/contracts/contracts'
import {
  salesPeople,
  salesUnits,
  unitOf,
  unitsReadBy,
  type SalesUnit,
} from '@server/marketing/salesOrganisation'

/** A member of the sales organisation, also a manager, with his branch and region. */
export interface Seller {
  id: number
  name: string
  companyId: number
  companyName: string
  /** Missing for people who work at the branch itself. */
  deptId?: number
  deptName: string
}

type Id = number | string | null

/** A branch and a region as filters send them. `deptId` may also be a branch. */
export interface ChosenUnits {
  companyId?: Id
  deptId?: Id
}

function placeOf(unit: Stored<SalesUnit>) {
  const branch = salesUnits.get(unit.parentId) ?? unit
  return {
    companyId: branch.id,
    companyName: branch.name,
    deptId: unit.parentId && unit.id,
    deptName: unit.parentId ? unit.name : '',
  }
}

function sellerOf(memberId: number): Seller | undefined {
  const unit = unitOf(memberId)
  return unit && { id: memberId, name: nameOf(memberId), ...placeOf(unit) }
}

export const allSellers = () => salesPeople().map(({ id }) => sellerOf(id)!)

export const worksIn = (unitId: number) => (seller: Seller) =>
  seller.companyId === unitId || seller.deptId === unitId

/** Whether a filter names a unit. Pages say "all" in several ways. */
const isUnit = (id?: Id) => !['', '0', '-1', 'null'].includes(String(id ?? ''))

/** The units that a request names. The caller has to be able to read each of them, or a region in it. */
export function chosenUnitIds({ member }: Call, { companyId, deptId }: ChosenUnits = {}) {
  const own = [...unitsReadBy(member.id)].flatMap(id => [id, salesUnits.get(id)!.parentId])
  const chosen = [companyId, deptId].filter(isUnit).map(Number)
  refuseUnless(
    chosen.every(id => own.includes(id)),
    '无权查看该区域的数据',
    403,
  )
  return chosen
}

/**
 * The sellers whose work the caller may read: himself and his people, or those of them in the chosen units. A foreign
 * unit is refused.
 */
export function scopeOf(call: Call, units?: ChosenUnits) {
  const chosen = chosenUnitIds(call, units)
  return allSellers().filter(one => readsWorkOf(one.id, call) && chosen.every(id => worksIn(id)(one)))
}

/** The units that the caller may read, each as a seller without a name, for customers without an owner. */
export function poolsOf(call: Call, units: ChosenUnits): Seller[] {
  const chosen = chosenUnitIds(call, units)
  return [...unitsReadBy(call.member.id)]
    .map(id => ({ id, name: '', ...placeOf(salesUnits.get(id)!) }))
    .filter(one => chosen.every(id => worksIn(id)(one)))
}

/** The seller whom a request asks about. Undefined for an administrator, who sells nothing. */
export function readableSeller(call: Call, accountId: number) {
  refuseUnless(readsWorkOf(accountId, call), '无权查看该人员的数据', 403)
  return sellerOf(accountId)
}

/** The names of a seller and his units for a report's row. */
export const namesOf = ({ name, companyName, deptName }: Seller) => ({
  accountName: name,
  companyName,
  deptName,
})
