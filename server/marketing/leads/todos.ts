import { clueStatuses } from '@/api/marketing/regionalLeadPool'
import { managersInCharge } from '@server/marketing/salesOrganisation'
import { todosAbout } from '@server/office/todos'
import { isOpenLead, regionalLeads, regionNameOf, type SalesLead } from './leads'

/** The fields that all to-dos about a lead have. */
const about = (lead: SalesLead) => ({
  creatorId: lead.reporterId,
  bizNo: lead.number,
  title: `${lead.name}（${regionNameOf(lead.regionCode)}）`,
  submitted: lead.history[0].time,
})

/** Whether the owner still has to make the first contact. */
const isToCall = (lead: SalesLead) =>
  isOpenLead(lead) && (lead.status === clueStatuses.waiting || Boolean(lead.isHandedOn))

todosAbout(
  regionalLeads,
  (leads, member) =>
    leads
      .filter(lead => isToCall(lead) && lead.memberId === member.id)
      .map(lead => ({
        ...about(lead),
        bizTypeDesc: '区域线索跟进',
        appUrl: `/marketing/crm/xiansuo/details?clueNum=${lead.number}`,
      })),
  isToCall,
)

// A lead without an owner is a to-do of the manager of its region.
todosAbout(regionalLeads, (leads, member) =>
  leads
    .filter(lead => isOpenLead(lead) && !lead.memberId && managersInCharge(lead.unitId).includes(member.id))
    .map(lead => ({
      ...about(lead),
      bizTypeDesc: '区域线索分配',
      appUrl: `/marketing/crm/regionalLeadPool/list?nameOrPhone=${lead.number}`,
    })),
)
