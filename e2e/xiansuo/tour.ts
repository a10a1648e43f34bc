/*
 * Supplies the lead pages of the tour with the queries they need, asked of the back-end when a
 * page is opened.
 */
import { clueNewList } from '@/api/marketing/regionalLeadPool'
import { salesVisitApi } from '@/api/marketing/visits'
import { cast, today, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

async function aLead(ask: Ask) {
  const [{ clueNum }] = (await ask(clueNewList, { clueStatus: 20, pageNum: 1, pageSize: 1 })).list
  return { clueNum }
}

export default tour('/marketing/crm/xiansuo', cast.salesperson, {
  details: { query: aLead },
  close: { query: aLead },
  transfer: { query: async ask => ({ ...(await aLead(ask)), transferType: 1 }) },
  visitDetails: {
    // The details page needs a visit that exists, so one is created for the lead and the returned
    // id is passed on.
    query: async ask => ({
      visitId: await ask(salesVisitApi.newAddVisit, {
        ...(await aLead(ask)),
        cluePhone: '13911110001',
        visitType: 6,
        goalList: [],
        planResult: '了解用车计划',
        address: { actTime: `${today} 15:00:00` },
      }),
    }),
  },
})
