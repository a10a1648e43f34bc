/*
 * Gives the tour helper a table of pages under /gcustomer, with what they need to open: a user, a
 * query, or a way there through another page. A query is either a constant or a function that
 * first asks the backend for a record, so ids and names come from the data as it stands. Visits
 * are found by helpers, two of which the visit stories use too.
 */
import { internationalBook } from '@/api/gcustomer/crm'
import { internationalPlanApi } from '@/api/gcustomer/monthPlans'
import { queryQuotationApplog } from '@/api/gcustomer/vehicleQuotation'
import { internationalVisitApi } from '@/api/gcustomer/visits'
import { earlierVisit } from '@e2e/earlierVisits/visits'
import type { Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { internationalCast } from '@server/gcustomer/cast'
import { returning, underWay } from './visits'

const { representative, manager } = internationalCast
/**
 * One row is enough where the first record will do, as for customers and quotation records.
 */
const first = { pageNum: 1, pageSize: 1 }
const aCustomer = async (ask: Ask) => (await ask(internationalBook.getCustomerList, first)).list[0]

/**
 * Takes the second plan of 2026, hence a page size of two. With fewer plans `list[1]` is undefined
 * and reading its id throws. The detail is asked for because callers need its `auditId` as well as
 * its `id`.
 */
async function aPlan(ask: Ask) {
  const { list } = await ask(internationalPlanApi.monthVisitList, { year: 2026, pageNum: 1, pageSize: 2 })
  return ask(internationalPlanApi.visitPlanDetail, { id: list[1].id })
}
const month = { query: { visitMonth: '2026-12' } }

export default tour('/gcustomer', representative, {
  'client/index': { as: representative },
  'client/approvalRecord': { as: representative },
  'client/createCustom': { query: { customerCate: 3, customerCateName: '个人客户' } },
  'client/customDetail': { query: async ask => ({ customId: (await aCustomer(ask)).id, customerCate: 1 }) },
  'client/businessInformation': { query: { regNo: '330100004100', customerCate: 2 } },
  'client/riskProfile': {
    // This page gets the customer's name, not the id that the other customer pages get.
    query: async ask => ({ custType: 'company', customerCompanyName: (await aCustomer(ask)).name }),
  },
  'client/locationMap': { query: { longitude: 100.5, latitude: 13.75 } },
  'client/allocationDetails': {
    as: manager,
    // Reached by a click on a card, so the page gets whatever that card passes on, and no query is
    // given here.
    async via(phone) {
      await phone.open('/gcustomer/client/approvalRecord')
      await phone.card('分配客户数').click()
    },
  },
  'visit/detail/add': { query: { visitType: 4 } },
  'visit/detail/detail': { query: earlierVisit(internationalVisitApi, 2, 2) },
  'visit/detail/index': { query: ask => underWay(ask) },
  'visit/detail/startReturning': { query: returning },
  'visit/detail/returnRecord': { query: returning },
  'monthPlan/add/index': month,
  'monthPlan/add/relationship': month,
  'monthPlan/audit/auditRecord': { query: async ask => ({ auditId: (await aPlan(ask)).auditId }) },
  'monthPlan/audit/updateRecord': { query: async ask => ({ visitPlanId: (await aPlan(ask)).id }) },
  'monthPlan/detail/index': { query: async ask => ({ pageType: 'details', id: (await aPlan(ask)).id }) },
  'monthPlan/list/lastMonthVisitPlan': month,
  'vehicleQuotation/details': {
    query: async ask => ({ id: (await ask(queryQuotationApplog, first)).list[0].id }),
  },
  'visit/detail/addContact': {
    query: async ask => ({ customerId: (await aCustomer(ask)).id, customerCate: 1 }),
  },
  'visit/selectLabel/index': { query: { type: 'customer' } },
  'visit/endVisitSuccess': {
    query: async ask => ({ customerId: (await aCustomer(ask)).id, customerCate: 1 }),
  },
})
