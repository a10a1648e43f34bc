/*
 * Builds the staff of the international company from the cast, with the manager and the director
 * listed apart from the two regions.
 */
import { companyStaff } from '@server/marketing/customerBook/staff'
import { internationalCast, internationalCompany } from './cast'

const { representative, colleague, otherRegion, manager, director } = internationalCast

/**
 * The representative and the colleague share a region, while otherRegion has one to itself.
 */
export const internationalStaff = companyStaff(
  internationalCompany.name,
  [manager, director],
  [
    { id: 2101, name: '亚太大区', people: [representative, colleague] },
    { id: 2102, name: '中东非洲大区', people: [otherRegion] },
  ],
)
