/*
 * Sets up the park's staff: one leasing department with two people, and apart from it manager and
 * director.
 */
import { companyStaff } from '@server/marketing/customerBook/staff'
import { industrialPark, tenantCast } from './cast'

const { officer, colleague, manager, director } = tenantCast

export const tenantStaff = companyStaff(
  industrialPark.name,
  [manager, director],
  [{ id: industrialPark.id, name: '招商部', people: [officer, colleague] }],
)
