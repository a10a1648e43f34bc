import type { Stored } from '@server/core/database'
import { hasLeft, type Member } from '@server/core/people'
import { companyStaff } from '@server/marketing/customerBook/staff'
import { industrialPark, tenantCast } from './cast'

const { officer, colleague, manager, director } = tenantCast

export const tenantStaff = companyStaff(
  industrialPark.name,
  [manager, director],
  [{ id: industrialPark.id, name: '招商部', people: [officer, colleague] }],
)

/** Who goes on with somebody's work: he himself, and once he has left, his manager. */
export const answersFor = (memberId: number, { id }: Stored<Member>) =>
  memberId === id || (hasLeft(memberId) && tenantStaff.managersOf(memberId).includes(id))
