/*
 * Opens both application pages with the id of the first application whose flowOneStatus is 4;
 * there must be one, as list[0] is read unchecked.
 */
import { applyList } from '@/api/marketing/van'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

const query = async (ask: Ask) => ({
  id: (await ask(applyList, { flowOneStatus: 4, pageNum: 1, pageSize: 1 })).list[0].id,
})

export default tour('/marketing/van', cast.factoryClerk, {
  'topManager/apply': { query },
  'topManager/history': { query },
})
