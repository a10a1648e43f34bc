/*
 * Opens pages of the energy calculation with queries drawn from the salesperson's first own
 * condition, which must exist and have an outward track. The history page wants its id and name as
 * `conditionId` and `conditionName`.
 */
import { ownConditions } from '@/api/marketing/energyCalculation'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const aCondition = async (ask: Ask) => (await ask(ownConditions))![0]

export default tour('/marketing/crm/visit/energyCalculation', cast.salesperson, {
  'condition/roadSpectrum': {
    query: async ask => ({ type: 'go', filePath: (await aCondition(ask)).outGpx! }),
  },
  'prediction/truckType': { query: { vehicleModel: 'E440', country: 'China' } },
  'tco/tcoHistory': {
    async query(ask) {
      const { id, name, logo, customer } = await aCondition(ask)
      return { conditionId: id, conditionName: name, logo, customer }
    },
  },
})
