import { clueStatuses } from '@/api/marketing/regionalLeadPool'
import { isWorking, members } from '@server/core/people'
import { branches, managersIn, salesUnits } from '@server/marketing/salesOrganisation'
import { todosAbout } from '@server/office/todos'
import { isOpenLead, regionalLeads, regionNameOf, type SalesLead } from './leads'

/** Those above stand in for a region without a manager, and all branch heads for a province without a region. */
function managersOf(unitId: number | undefined): number[] {
  const unit = salesUnits.get(unitId)
  if (!unit) return branches().flatMap(managersIn)
  const managers = managersIn(unit)
  return managers.length ? managers : managersOf(unit.parentId)
}

/** Nobody once he has left. */
function ownerOf({ memberId }: SalesLead) {
  const owner = members.get(memberId)
  return owner && isWorking(owner) ? memberId : undefined
}

/** An open lead waits for its owner's first contact; without an owner, for the manager of its region. */
const waitsFor = (lead: SalesLead, memberId: number) =>
  isOpenLead(lead) &&
  (ownerOf(lead)
    ? lead.memberId === memberId && (lead.status === clueStatuses.waiting || Boolean(lead.isHandedOn))
    : managersOf(lead.unitId).includes(memberId))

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
        : '/marketing/crm/regionalLeadPool/list',
      submitted: lead.history[0].time,
    })),
)
