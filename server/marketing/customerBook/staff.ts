import type { Actor } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { members, type Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'

/** The people of a market by their units. Each unit has a pool of customers. */
export interface Staff {
  unitOf(memberId: number): { id: number; name?: string } | undefined
  /** The units whose pools the member may read. */
  unitsReadBy(memberId: number): Set<number>
  /** Whether the member may allocate customers. */
  isManager(memberId: number): boolean
  /** Whether the first member leads the other, and may read his visits. */
  manages(memberId: number, otherId: number): boolean
  /** The members who decide the member's requests. */
  managersOf(memberId: number): number[]
  placeInCompany(unitId: number | undefined): { subCompanyName: string; provinceAreaName: string }
  /** All members who can have customers, in these units or in all. */
  people(unitIds?: Set<number>): Stored<Member>[]
}

interface Region {
  id: number
  name: string
  people: Actor[]
}

/** A company of regions, which its managers lead together. They decide about each other's requests. */
export function companyStaff(company: string, managers: Actor[], regions: Region[]): Staff {
  const managerIds = managers.map(one => one.memberId)
  const isManager = (id: number) => managerIds.includes(id)
  const unitOf = (id: number) =>
    regions.find(({ people }) => people.some(one => one.memberId === id)) ??
    (isManager(id) ? regions[0] : undefined)
  return {
    unitOf,
    isManager,
    manages: isManager,
    unitsReadBy: id => new Set(regions.filter(one => isManager(id) || one === unitOf(id)).map(one => one.id)),
    managersOf: id => [managerIds.find(one => one !== id)!],
    placeInCompany: unitId => ({
      subCompanyName: company,
      provinceAreaName: regions.find(one => one.id === unitId)?.name ?? '',
    }),
    people: unitIds =>
      members.all(one => {
        const unit = unitOf(one.id)
        return Boolean(unit && (!unitIds || unitIds.has(unit.id)))
      }),
  }
}

/** The member with this id, who is refused if he can't have customers. */
export function staffMember({ unitOf }: Staff, accountId: number | null | undefined): Stored<Member> {
  const member = members.get(accountId ?? undefined)
  refuseUnless(member && unitOf(member.id), '该人员不在销售组织中')
  return member
}
