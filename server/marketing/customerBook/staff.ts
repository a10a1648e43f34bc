import { successions } from '@server/core/approvers'
import type { Actor } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { hasLeft, isWorking, members, type Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'

/** Who works in a market, and where. Each unit has a pool of customers. */
export interface Staff {
  unitOf(memberId: number): { id: number; name?: string } | undefined
  /** The units whose pools somebody may read. */
  unitsReadBy(memberId: number): Set<number>
  /** Whether somebody may allocate customers. */
  isManager(memberId: number): boolean
  /** Who decides about somebody's requests. */
  managersOf(memberId: number): number[]
  placeInCompany(unitId: number | undefined): { subCompanyName: string; provinceAreaName: string }
  /** Everybody who can have customers: in these units, or in all. */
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
  function managersOf(id: number) {
    const others = managerIds.filter(one => one !== id)
    return [others.find(one => isWorking(members.get(one)!)) ?? others[0]]
  }
  successions.push(id => (unitOf(id) ? managersOf(id) : []))
  return {
    unitOf,
    isManager,
    unitsReadBy: id => new Set(regions.filter(one => isManager(id) || one === unitOf(id)).map(one => one.id)),
    managersOf,
    placeInCompany: unitId => ({
      subCompanyName: company,
      provinceAreaName: regions.find(one => one.id === unitId)?.name ?? '',
    }),
    people: unitIds =>
      members.all(one => {
        const unit = unitOf(one.id)
        return Boolean(unit && isWorking(one) && (!unitIds || unitIds.has(unit.id)))
      }),
  }
}

/** Neither gone nor in another department. Nobody else has customers. */
export const isOnStaff = ({ unitOf }: Staff, memberId: number) =>
  Boolean(unitOf(memberId)) && !hasLeft(memberId)

/** Who goes on with somebody's work: he himself, and once he is no longer on the staff, his managers. */
export const answersFor = (staff: Staff, memberId: number, { id }: Stored<Member>) =>
  isOnStaff(staff, memberId) ? memberId === id : staff.managersOf(memberId).includes(id)

/**
 * Whom somebody asks about a colleague's work: him, or his manager once he has left. The manager himself is told the
 * leaver, by whose name he finds it.
 */
export const whomToAsk = (staff: Staff, memberId: number, asker: Stored<Member>) =>
  members.get(
    answersFor(staff, memberId, asker) || isOnStaff(staff, memberId)
      ? memberId
      : staff.managersOf(memberId)[0],
  )!

export function staffMember(staff: Staff, accountId: number | null | undefined): Stored<Member> {
  const member = members.get(accountId ?? undefined)
  refuseUnless(member && isOnStaff(staff, member.id), '该人员不在销售组织中')
  return member
}
