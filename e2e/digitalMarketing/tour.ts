/*
 * Describes example visits to the pages for leads. Pages that show one lead get its id from
 * `leadAt`, those for revisits from the first buyer waiting for a second one, and both are looked
 * up with the `ask` that the query is given. The page for scanning takes a path of its own, since
 * its code comes from another screen.
 */
import { queryMyRevisitList } from '@/api/digitalMarketing/revisits'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { leadAt, wholeList } from './leads'

/**
 * Takes the stage first and returns the function that a query expects. An entry that needs more
 * fields calls it with `ask` itself and spreads the result.
 */
const idAt = (stage: number) => async (ask: Ask) => ({ id: (await leadAt(ask, stage)).id })
const buyerToCall = async (ask: Ask) =>
  (await ask(queryMyRevisitList, { tabType: 2, source: 1, ...wholeList })).list[0].id

export default tour('/digitalMarketing', cast.salesperson, {
  'search/index': { query: { key: 'pending' } },
  'abortive/shoper-abortive': { as: cast.provinceManager },
  'clue/myClues/detail': { query: async ask => ({ ...(await idAt(60)(ask)), ismanager: 'false' }) },
  'clue/myClues/addFollowUp/index': { query: idAt(40) },
  'clue/myClues/components/addNotes': { query: idAt(40) },
  'clue/visit/addVisit': { query: async ask => ({ id: await buyerToCall(ask), visitType: 2 }) },
  'clue/visit/myVisit/info': {
    query: async ask => ({ clueId: await buyerToCall(ask), visitType: 2, isEdit: 1 }),
  },
  'label/index': { query: async ask => ({ clueId: (await leadAt(ask, 40)).id }) },
  'me/scan': {
    async via(phone, backend) {
      // The code is read from the address of the opened screen. It is stored before the relaunch,
      // and the same code goes into the query, so both agree.
      const qrId = new URL((await backend.open('screen')).url()).searchParams.get('qrId')!
      await phone.store({ scannedCode: qrId })
      await phone.relaunch('/digitalMarketing/me/scan', { qrId })
    },
  },
})
