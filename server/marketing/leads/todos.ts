import { clueStatuses } from '@/api/marketing/regionalLeadPool'
import { isSelling, managersInCharge } from '@server/marketing/salesOrganisation'
import { todosAbout } from '@server/office/todos'
import { isOpenLead, regionalLeads, regionNameOf, type SalesLead } from './leads'

/** Nobody once he no longer sells. */
const ownerOf = ({ memberId }: SalesLead) => (memberId && isSelling(memberId) ? memberId : undefined)

/** An open lead waits for its owner's first contact; without an owner, for the manager of its region. */
const waitsFor = (lead: SalesLead, memberId: number) =>
  isOpenLead(lead) &&
  (ownerOf(lead)
    ? lead.memberId === memberId && (lead.status === clueStatuses.waiting || Boolean(lead.isHandedOn))
    : managersInCharge(lead.unitId).includes(memberId))

todosAbout(regionalLeads, (leads, member) =>
  leads
    .filter(lead => waitsFor(lead, member.id))
    .map(lead => ({
      creatorId: lead.reporterId,
      bizNo: lead.number,
      bizTypeDesc: ownerOf(lead) ? '区域线索跟进' : '区域线索分配',
      title: `${lead.name}（${regionNameOf(lead.regionCode)}）`,
      appUrl: ownerOf(lead)
        ? `/marketing/crm/xiansuo/details?clueNum=${lead.number}`
        : `/marketing/crm/regionalLeadPool/list?nameOrPhone=${lead.number}`,
      submitted: lead.history[0].time,
    })),
)
