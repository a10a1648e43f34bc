/*
 * Decides who sees which leads, and takes in reported leads and calls. The list handlers pair a
 * visibility test, built for the caller, with the search in matches, then sort and page the result
 * through rowOf. The tab counts use the same filter as the pool's list, so their numbers agree.
 * Reports go to addRegionalLead and calls to noteContact, which keep the rules about known buyers
 * and owners.
 */
import dayjs from 'dayjs'
import { orderBy } from 'es-toolkit'
import { branchHeads, salesAdministrators, salesForce } from '@/api/audience'
import { contactChecks } from '@/api/digitalMarketing/recommend'
import {
  addOperateRecord,
  checkClueByPhone,
  clueCountKeys,
  clueNewAllClue,
  clueNewDetail,
  clueNewList,
  clueStatuses,
  clueStatusNames,
  flowChannelName,
  manualImport,
  myClueList,
  poolManagers,
  regionalLeadPoolList,
  regionalLeadPoolTabCount,
  type LeadSearch,
  type RegionalLead,
} from '@/api/marketing/regionalLeadPool'
import type { Paging } from '@/api/operation'
import { today } from '@server/core/clock'
import { finds, pageOf } from '@server/core/lists'
import { nameOf } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { followMerges } from '@server/marketing/customerBook/customers'
import { salesMarket } from '@server/marketing/salesCustomers'
import {
  isInAreaOf,
  placeInCompany,
  salesUnits,
  unitOf,
  unitsInChargeOf,
} from '@server/marketing/salesOrganisation'
import {
  addRegionalLead,
  called,
  isKnownPhone,
  noteContact,
  ownLead,
  regionalLeads,
  regionNameOf,
  unitServing,
  wasContacted,
  type SalesLead,
} from './leads'

followMerges(salesMarket, regionalLeads)

/**
 * Returns a test for the leads in the regions that the caller manages. Leads from a province without a region are for
 * any branch head.
 */
export function isInPoolOf(call: Call) {
  // The caller's rights are worked out once here, and the returned test then runs over many leads.
  // Build it once per request, outside loops.
  const managed = unitsInChargeOf(call.member.id)
  const readsAll = isIn(salesAdministrators, call)
  const readsStray = isIn(branchHeads, call)
  return ({ unitId }: SalesLead) => readsAll || (unitId ? managed.has(unitId) : readsStray)
}

/** Returns a test for the leads that the caller may read: his own, and those in his pool. */
function isSeenBy(call: Call) {
  const inPool = isInPoolOf(call)
  return (lead: SalesLead) => lead.memberId === call.member.id || inPool(lead)
}

/**
 * For a unit 12 below branch 3 this gives 3; for branch 3 itself, which has no parent, it gives 3
 * as well. A lead without a unit gives undefined.
 */
export const branchOf = ({ unitId }: SalesLead) => salesUnits.get(unitId)?.parentId ?? unitId

/**
 * An empty or missing field doesn't narrow the search, and a clueStatus of 0 counts as missing
 * too.
 */
function matches(lead: SalesLead, search: LeadSearch) {
  const { nameOrPhone, clueStatus, accountIdList, clueChannelList, subCompanyId, provinceAreaCode } = search
  // Days are compared as text, which works because the year comes first. A missing bound is
  // replaced by the lead's own day, so it always passes. Without the time, a lead made at 10:00 on
  // the end day still falls within the range.
  const day = lead.createTime.slice(0, 10)
  return (
    finds(nameOrPhone, lead.number, lead.name, lead.phone) &&
    (!clueStatus || lead.status === clueStatus) &&
    (!accountIdList?.length || accountIdList.includes(lead.memberId!)) &&
    (!clueChannelList?.length || clueChannelList.includes(lead.channelName)) &&
    (!subCompanyId || branchOf(lead) === subCompanyId) &&
    (!provinceAreaCode || lead.unitId === provinceAreaCode) &&
    day >= (search.clueSearchStartTime || day) &&
    day <= (search.clueSearchEndTime || day)
  )
}

/**
 * overdueDay counts calendar days since the last contact, or since the creation if there was none.
 * A contact at 23:00 on the 3rd makes it 2 on the 5th.
 */
const rowOf = (lead: SalesLead): RegionalLead => ({
  clueNum: lead.number,
  clueName: lead.name,
  cluePhone: lead.phone,
  cluePhoneHome: regionNameOf(lead.regionCode),
  overdueDay: dayjs(today()).diff((lead.contactTime ?? lead.createTime).slice(0, 10), 'day'),
  clueResponsibleName: nameOf(lead.memberId),
  clueCompany: placeInCompany(lead.unitId).subCompanyName,
  clueStatus: lead.status,
  clueStatusName: clueStatusNames.text(lead.status),
  haveOrderNum: lead.haveOrderNum,
  clueCreateTime: lead.createTime,
})

const leadsFound = (sees: (lead: SalesLead) => boolean, search: LeadSearch) =>
  regionalLeads.all(one => sees(one) && matches(one, search))
const listOf = (sees: (lead: SalesLead) => boolean, search: LeadSearch & Paging) =>
  pageOf(orderBy(leadsFound(sees, search), ['createTime'], ['desc']), search, rowOf)

serve(regionalLeadPoolList, poolManagers, (search, call) => listOf(isInPoolOf(call), search))
serve(clueNewList, salesForce, (search, call) => listOf(isSeenBy(call), search))
serve(myClueList, salesForce, (page, { member }) =>
  listOf(one => [one.memberId, one.reporterId].includes(member.id), page),
)
// Leads that have become customers stay in this list; only closed ones drop out.
serve(clueNewAllClue, salesForce, (search, { member }) =>
  listOf(one => one.memberId === member.id && one.status !== clueStatuses.closed, search),
)

// The search should come without a clueStatus, because matches would apply it before the counting
// and leave the other tabs at 0. The keys of clueCountKeys arrive as text, hence Number.
serve(regionalLeadPoolTabCount, poolManagers, (search, call) => {
  const all = leadsFound(isInPoolOf(call), search)
  const counts = Object.entries(clueCountKeys).map(([status, key]) => [
    key,
    all.filter(one => one.status === Number(status)).length,
  ])
  return { totalCount: all.length, ...Object.fromEntries(counts) }
})

serve(clueNewDetail, salesForce, ({ clueId }, call) => {
  const lead = regionalLeads.where('number', clueId).at(0)
  // A lead that the caller may not read gets the same answer as one that doesn't exist.
  refuseUnless(lead && isSeenBy(call)(lead), '线索不存在', 404)
  const row = rowOf(lead)
  return {
    ...row,
    clueChannelName: lead.channelName,
    intentionCarTypeName: lead.modelName,
    subCompanyName: row.clueCompany,
    subCompanyId: branchOf(lead),
    clueDynamicInfoList: lead.history,
    canCloseClue: wasContacted(lead),
  }
})

serve(checkClueByPhone, salesForce, ({ phone }) => ({ clueExists: isKnownPhone(phone) }))

serve(manualImport, salesForce, (reported, { member }) => {
  for (const { name, phone, registrationProvince, registrationCity } of reported) {
    refuseWrong(contactChecks(name, phone, registrationProvince))
    // The city's code is the more exact one, such as 3301 instead of 33. Both begin with the
    // province, which is what unitServing goes by.
    const regionCode = registrationCity || registrationProvince
    // The reporter keeps the lead only if he has a unit and the area is his.
    const isOwn = isInAreaOf(member.id)(regionCode) && unitOf(member.id)
    // Rows are added one after another, so a phone that appears twice in a batch is refused the
    // second time, its first lead being open by then. If a closed lead is reopened, the memberId
    // given here wins over the one that reopenLead clears.
    addRegionalLead({
      name,
      phone,
      regionCode,
      channelName: flowChannelName,
      reporterId: member.id,
      ...(isOwn && { unitId: unitServing(regionCode), memberId: member.id }),
    })
  }
})

// As ownLead lets only the owner's unclosed lead through, noteContact always counts this as his
// contact. The status rises to followed but never falls, so a converted lead stays converted.
serve(addOperateRecord, salesForce, ({ clueNum }, { member }) => {
  noteContact(ownLead(clueNum, member.id), called, member.id)
})
