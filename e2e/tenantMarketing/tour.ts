/*
 * Supplies the tour of `/tenantMarketing` with what its pages need to be opened. Some pages get
 * fixed query values, others a function that receives `ask` and looks up a record id first. The
 * lookups mostly take the first row of a one-row page, so the demo data must hold a matching
 * record, or reading its id throws.
 */
import { demoCustomerId } from '@/api/earlierCustomers'
import { tenantReplacementApi, tenantTodoApi, tenantVisitApi } from '@/api/tenantMarketing/crm'
import { coldVisits } from '@/api/tenantMarketing/encounters'
import { today, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { tenantCast } from '@server/tenantMarketing/cast'
import { customerNamed, first, visitUnderWay } from './tenants'

/**
 * Handed over uncalled as a `query`, so that the request is made with the `ask` that the tour
 * passes in.
 */
const aCustomer = async (ask: Ask) => ({
  customerId: (await customerNamed(ask, '杭州海川')).id,
  customerCate: 1,
})
/**
 * Visits come wrapped in `data`, unlike customers, whose `list` lies at the top of the answer.
 */
const completed = async (ask: Ask) => ({
  id: (await ask(tenantVisitApi.visitList, { ...first, status: 3 })).data.list[0].id,
})

export default tour('/tenantMarketing', tenantCast.officer, {
  'client/createCustom': { query: { customerCate: 1, customerCateName: '场景客户' } },
  'client/customDetail': {
    // The id goes under `customId` here, so the shared result is renamed instead of passed on as
    // it is.
    query: async ask => ({ customId: (await aCustomer(ask)).customerId, customerCate: 1 }),
  },
  'client/detail': { query: { id: demoCustomerId } },
  'client/newDetail': { query: { id: demoCustomerId } },
  'client/riskProfile': { query: { custType: 'company', customerCompanyName: '杭州海川建材有限公司' } },
  'client/allocationDetails': {
    // Reached by tapping a card of the approval list, not by a query, so a card under approval
    // must exist.
    async via(phone) {
      await phone.open('/tenantMarketing/client/approvalRecord')
      await phone.card('审批中').click()
    },
  },
  'reception/reception-add/index': { query: { type: 'add', customerType: 1 } },
  'cold-visit/cold-visit-add/index': {
    query: async ask => ({
      type: 'edit',
      id: (await ask(coldVisits.list, { ...first, visitDate: today })).list[0].visitIdStr,
    }),
  },
  'visit/detail/add': { query: { visitType: 1 } },
  'visit/detail/addContact': { query: aCustomer },
  'visit/detail/index': { query: async ask => ({ id: (await visitUnderWay(ask)).id }) },
  'visit/detail/startReturning': { query: completed },
  'visit/detail/returnRecord': { query: completed },
  'visit/endVisitSuccess': { query: aCustomer },
  'visit/selectLabel/index': { query: { type: 'customer' } },
  'visit/addReplacementCard/index': {
    query: async ask => ({ visitId: (await ask(tenantReplacementApi.getVisitBukaList))[0].id }),
  },
  'visit/replacementCardDetails/index': {
    query: async ask => ({
      auditFlowId: (await ask(tenantReplacementApi.getVisitAuditBukaList))[0].auditFlowIdStr,
    }),
  },
  'visitToDo/details': {
    // The rows lie two levels deep in this answer, hence `list.list`.
    query: async ask => ({
      id: (await ask(tenantTodoApi.visitPendingList, { ...first, status: 2 })).list.list[0].id,
    }),
  },
})
