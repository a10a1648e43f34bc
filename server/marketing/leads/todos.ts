import { clueStatuses } from '@/api/marketing/regionalLeadPool'
import { managersInCharge } from '@server/marketing/salesOrganisation'
import { todosAbout } from '@server/office/todos'
import { isOpenLead, regionalLeads, regionNameOf, type SalesLead } from './leads'

/** An open lead waits for its owner's first contact; without an owner, for the manager of its region. */
const waitsFor = (lead: SalesLead, memberId: number) =>
  isOpenLead(lead) &&
  (lead.memberId
    ? lead.memberId === memberId && (lead.status === clueStatuses.waiting || Boolean(lead.isHandedOn))
    : managersInCharge(lead.unitId).includes(memberId))

todosAbout(regionalLeads, (leads, member) =>
  leads
    .filter(lead => waitsFor(lead, member.id))
    .map(lead => ({
      creatorId: lead.reporterId,
      bizNo: lead.number,
      bizTypeDesc: lead.memberId ? '区域线索跟进' : '区域线索分配',
      title: `${lead.name}（${regionNameOf(lead.regionCode)}）`,
      appUrl: lead.memberId
        ? `/marketing/crm/xiansuo/details?clueNum=${lead.number}`
        : `/marketing/crm/regionalLeadPool/list?nameOrPhone=${lead.number}`,
      submitted: lead.history[0].time,
    })),
)
