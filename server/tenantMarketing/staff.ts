import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { companyStaff, isOnStaff } from '@server/marketing/customerBook/staff'
import { industrialPark, tenantCast } from './cast'

const { officer, colleague, manager, director } = tenantCast

export const tenantStaff = companyStaff(
  industrialPark.name,
  [manager, director],
  [{ id: industrialPark.id, name: '招商部', people: [officer, colleague] }],
)

/** Who goes on with somebody's work: he himself, and once he is no longer on the staff, his manager. */
export const answersFor = (memberId: number, { id }: Stored<Member>) =>
  memberId === id || (!isOnStaff(tenantStaff, memberId) && tenantStaff.managersOf(memberId).includes(id))
