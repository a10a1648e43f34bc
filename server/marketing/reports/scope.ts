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

/** Somebody of the sales organisation, managers too, with his branch and his region. */
export interface Seller {
  id: number
  name: string
  companyId: number
  companyName: string
  /** Missing for those who work at the branch itself. */
  deptId?: number
  deptName: string
}

type Id = number | string | null

/** A branch and a region, as filters send them. `deptId` may hold a branch. */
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

/** Filters say "all" in several ways. */
const isChoice = (id?: Id) => !['', '0', '-1', 'null'].includes(String(id ?? ''))

/** The units that a request names. Each has to be one that the caller reads, or the branch above it. */
export function chosenUnitIds({ member }: Call, { companyId, deptId }: ChosenUnits = {}) {
  const own = [...unitsReadBy(member.id)].flatMap(id => [id, salesUnits.get(id)!.parentId])
  const chosen = [companyId, deptId].filter(isChoice).map(Number)
  refuseUnless(
    chosen.every(id => own.includes(id)),
    '无权查看该区域的数据',
    403,
  )
  return chosen
}

/** Whose work the caller reads: his own and his people's. Chosen units narrow that, and a foreign one is refused. */
export function scopeOf(call: Call, units?: ChosenUnits) {
  const chosen = chosenUnitIds(call, units)
  return allSellers().filter(one => readsWorkOf(one.id, call) && chosen.every(id => worksIn(id)(one)))
}

/** The units that the caller reads, each as a nameless seller: he has the customers that nobody has. */
export function poolsOf(call: Call, units: ChosenUnits): Seller[] {
  const chosen = chosenUnitIds(call, units)
  return [...unitsReadBy(call.member.id)]
    .map(id => ({ id, name: '', ...placeOf(salesUnits.get(id)!) }))
    .filter(one => chosen.every(id => worksIn(id)(one)))
}

/** The one whom a request asks about. It is nobody for an administrator's own id, since he sells nothing. */
export function readableSeller(call: Call, accountId: number) {
  refuseUnless(readsWorkOf(accountId, call), '无权查看该人员的数据', 403)
  return sellerOf(accountId)
}

/** As the rows of reports name somebody. */
export const namesOf = ({ name, companyName, deptName }: Seller) => ({
  accountName: name,
  companyName,
  deptName,
})
