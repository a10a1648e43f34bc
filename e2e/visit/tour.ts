/*
 * Gives each visit page the query it needs, found by asking the backend at tour time instead of
 * using fixed ids. The pages differ in the state they need, such as under way, from the hotline,
 * or on the trip home, so each picks a visit that fits. The to-dos have a tour of their own.
 */
import { salesReplacementApi, salesTodoApi, salesVisitApi } from '@/api/marketing/visits'
import type { VisitQuery } from '@/api/visits'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { aVisit } from './visits'

/**
 * Returns a function, so the visit is looked up when the tour calls it and not while this table is
 * built.
 */
const idOf = (query: Partial<VisitQuery>) => async (ask: Ask) => ({ id: (await aVisit(ask, query)).id })

async function underWay(ask: Ask) {
  // Status 2 alone is too wide: the row must also be of version 3, visit type 1, and have its
  // mileage filled in.
  const { id } = await aVisit(
    ask,
    { status: 2 },
    one => one.version === 3 && one.visitType === 1 && Boolean(one.tripMilesStr),
  )
  return { id }
}

/**
 * Both pages of the trip home need a visit whose hasEndTrip is exactly 0; a missing value doesn't
 * count. They are opened as another salesperson than the rest.
 */
const returning = {
  as: cast.thirdSalesperson,
  query: async (ask: Ask) => ({ id: (await aVisit(ask, {}, one => one.hasEndTrip === 0)).id }),
}

export default tour('/marketing/crm/visit', cast.salesperson, {
  'detail/add': { query: { visitType: 1 } },
  'detail/addContact': {
    async query(ask) {
      const { customerId, customerCate } = await ask(salesVisitApi.newVisitDetail, await underWay(ask))
      return { customerId, customerCate }
    },
  },
  'detail/index': { query: underWay },
  'detail/detail': { query: idOf({ is400: '1' }) },
  'detail/customerSoundProgress': { query: idOf({ customerSound: '1' }) },
  'detail/startReturning': returning,
  'detail/returnRecord': returning,
  'addReplacementCard/index': {
    query: async ask => ({ visitId: (await ask(salesReplacementApi.getVisitBukaList))[0].id }),
  },
  'replacementCardDetails/index': {
    // Here the visit's id sits inside busiData, unlike in the list above, where the row's own id
    // is the visit's.
    query: async ask => ({
      visitId: (await ask(salesReplacementApi.getVisitAuditBukaList))[0].busiData.visitId,
    }),
  },
})

export const todos = tour('/marketing/crm/visitToDo', cast.salesperson, {
  details: {
    async query(ask) {
      const { list } = await ask(salesTodoApi.visitPendingList, { status: 2, pageNum: 1, pageSize: 1 })
      return { id: list.list[0].id }
    },
  },
})
