/*
 * Calls marketWork with the tenant market's visits, two sellers, their manager and sample customer
 * and demand values, and exports the result for tests to draw on.
 */
import { marketWork } from '@server/marketing/testing'
import { tenantCast } from './cast'
import { tenantVisits } from './visits'

const { officer, colleague, manager } = tenantCast

export const randomWork = marketWork({
  visits: tenantVisits,
  sellers: [officer, colleague],
  manager,
  customer: { industriesClass: '1', cusProperty: '17', orgSale: 4 },
  report: {
    customerDemandZsyDTO: {
      demandCurrentUse: '1',
      projectName: '1',
      demandArea: '2500',
      demandPrice: '3',
      demandPriceUnit: '1',
      demandType: '1',
      levelOfInterest: '1',
    },
  },
})
