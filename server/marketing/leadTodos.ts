import { clueStatuses } from '@/api/marketing/regionalLeadPool'
import { salesUnits } from '@server/marketing/salesOrganisation'
import { todoSources } from '@server/office/todos'
import { isOpenLead, regionalLeads, regionNameOf, type SalesLead } from './leads'

/** A new lead waits for its owner's first contact; an open one without an owner for the manager of its region. */
const waitsFor = (lead: SalesLead, memberId: number) =>
  lead.memberId
    ? lead.memberId === memberId && lead.status === clueStatuses.waiting
    : isOpenLead(lead) && Boolean(salesUnits.get(lead.unitId)?.managerIds.includes(memberId))

todoSources.push(member =>
  regionalLeads
    .all(lead => waitsFor(lead, member.id))
    .map(lead => ({
      creatorId: lead.reporterId,
      bizNo: lead.number,
      bizTypeDesc: lead.memberId ? '区域线索跟进' : '区域线索分配',
      title: `${lead.name}（${regionNameOf(lead.regionCode)}）`,
      appUrl: lead.memberId
        ? `/marketing/crm/xiansuo/details?clueNum=${lead.number}`
        : '/marketing/crm/regionalLeadPool/list',
      submitted: lead.history[0].time,
    })),
)
