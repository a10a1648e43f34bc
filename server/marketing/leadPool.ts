/*
 * Answers the calls by which salespeople and their managers list, read, report, assign, transfer
 * and close regional leads, and seeds some demo leads. A list runs the stored leads through a
 * predicate for what the caller may see, then through the search filters, and sorts and pages what
 * is left. Handing on and closing both end in passOn, which first records the change on the lead
 * and then moves or cancels the visits planned for it. The batch assignment checks and writes lead
 * by lead, and may take the lead's customer along.
 */
import dayjs from 'dayjs'
import { compact, orderBy, range, uniq } from 'es-toolkit'
import { branchHeads, salesAdministrators, salesForce } from '@/api/audience'
import { customerStatuses } from '@/api/customerBook'
import { contactChecks } from '@/api/digitalMarketing/recommend'
import { clueNewCloseClue } from '@/api/marketing/crm'
import {
  addOperateRecord,
  batchChecks,
  checkClueByPhone,
  closeReasonOptions,
  clueCountKeys,
  clueNewAllClue,
  clueNewDetail,
  clueNewList,
  clueNewTransfer,
  clueStatuses,
  clueStatusNames,
  clueTransferCandidates,
  contactFirst,
  flowChannel,
  hasCustomer,
  manualImport,
  myClueList,
  poolManagers,
  regionalLeadPoolAssign,
  regionalLeadPoolList,
  regionalLeadPoolTabCount,
  type LeadSearch,
  type RegionalLead,
} from '@/api/marketing/regionalLeadPool'
import type { Paging } from '@/api/operation'
import { cast } from '@server/core/cast'
import { now, today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { nameOf, type Member } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { followMerges } from '@server/marketing/customerBook/customers'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { demoCustomersOf } from '@server/marketing/demoWork'
import { truckModels } from '@server/marketing/dictionaries'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesVisits } from '@server/marketing/salesVisits'
import { cancelVisit, passVisits } from '@server/marketing/visits/steps'
import { isOpen, type Visit } from '@server/marketing/visits/visits'
import {
  partOf,
  placeInCompany,
  salesPeople,
  salesUnits,
  unitOf,
  unitsInChargeOf,
} from '@server/marketing/salesOrganisation'
import {
  addRegionalLead,
  isKnownPhone,
  leadSeeds,
  noteContact,
  noteOnLead,
  openLead,
  ownLead,
  regionalLeads,
  regionNameOf,
  unitServing,
  wasContacted,
  type SalesLead,
} from './leads'

const called = '电话联系客户'

leadSeeds.add('regions', () => {
  const sellers = [
    cast.salesperson,
    cast.secondSalesperson,
    cast.salesperson,
    cast.jiangsuSalesperson,
    cast.salesperson,
    cast.northSalesperson,
    cast.provinceManager,
  ]
  const names = '韩志刚 吕红梅 任大伟 邵长青 孔令军 毛建华 贺春生 尹晓东 万国平 段永胜 雷海波 侯俊'.split(' ')
  const daysAgo = (days: number) => dayjs(now()).subtract(days, 'day').format('YYYY-MM-DD 09:30:00')
  const { waiting, followed, converted, closed, dealt } = clueStatuses
  // Seven sellers against eight statuses drift apart, so a seller gets leads at different stages:
  // the first one gets index 0 waiting, 7 closed and 14 dealt.
  return range(48).map(index => {
    const { memberId, name: operatorName } = sellers[index % sellers.length]
    const status = [waiting, waiting, converted, followed, waiting, followed, dealt, closed][index % 8]
    const customers = demoCustomersOf({ memberId })
    const customer = customers[Math.floor(index / 4) % customers.length]
    // A contact has to lie after the creation. Index 7 is created 2 + 7 = 9 days ago and called 1
    // + 3 = 4 days ago. A waiting lead gets no contact time, which also keeps the call out of its
    // history.
    const [createTime, contactTime] = [
      daysAgo(2 + index),
      status !== waiting ? daysAgo(1 + (index >> 1)) : undefined,
    ]
    // Indexes 4, 20 and 36 get no owner, and all three fall on a waiting place in the status
    // cycle. The history runs newest first; the to-do list reads its first entry as the time of
    // submission.
    return {
      number: orderNumber('XS', createTime),
      name: names[index % 12][0] + names[(index + Math.floor(index / 12)) % 12].slice(1),
      phone: String(13_625_000_000 + index * 7_919),
      regionCode: String(customer.city),
      unitId: unitOf(memberId)!.id,
      memberId: index % 16 === 4 ? undefined : memberId,
      status,
      createTime,
      contactTime,
      channelName: ['400热线', '官网留资', '线下活动', '老客户转介绍', '新媒体'][index % 5],
      modelName: truckModels[index % truckModels.length].modelName,
      customerId: hasCustomer(status) ? customer.id : undefined,
      haveOrderNum: status === clueStatuses.dealt ? 2 + (index % 5) : undefined,
      history: [
        ...(contactTime ? [{ time: contactTime, content: called, operatorName }] : []),
        { time: createTime, content: '创建线索' },
      ],
    }
  })
})

followMerges(salesMarket, regionalLeads)

/** The leads of the regions that somebody manages. Those from a province without a region are for any branch head. */
function poolOf(call: Call) {
  // The caller's rights are looked up once here, and the returned predicate is then cheap to run
  // over the whole collection.
  const [managed, readsAll] = [unitsInChargeOf(call.member.id), isIn(salesAdministrators, call)]
  const readsStray = isIn(branchHeads, call)
  return ({ unitId }: SalesLead) => readsAll || (unitId ? managed.has(unitId) : readsStray)
}

function readableBy(call: Call) {
  const inPool = poolOf(call)
  return (lead: SalesLead) => lead.memberId === call.member.id || inPool(lead)
}

/**
 * A unit without a parent counts as its own branch. The result is undefined for a lead without a
 * unit, so such a lead never passes a branch filter.
 */
const branchOf = ({ unitId }: SalesLead) => salesUnits.get(unitId)?.parentId ?? unitId

function matches(lead: SalesLead, search: LeadSearch) {
  const { nameOrPhone, clueStatus, accountIdList, clueChannelList, subCompanyId, provinceAreaCode } = search
  // Only the date part is compared, as text, so the search bounds need the same YYYY-MM-DD form.
  // Both ends are inclusive, and a missing bound falls back to the lead's own day, which passes.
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
 * Days are counted from the last contact, or from the creation if nobody has called. Cutting the
 * time off makes them calendar days: a call at 18:00 yesterday counts 1 at 08:00 today, not 0.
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
  clueStatusName: clueStatusNames[lead.status],
  haveOrderNum: lead.haveOrderNum,
  clueCreateTime: lead.createTime,
})

/**
 * Neither sorted nor paged, because the tab counts need every match while the lists need one page.
 */
const found = (sees: (lead: SalesLead) => boolean, search: LeadSearch) =>
  regionalLeads.all(one => sees(one) && matches(one, search))
const listOf = (sees: (lead: SalesLead) => boolean, search: LeadSearch & Paging) =>
  pageOf(orderBy(found(sees, search), ['createTime'], ['desc']), search, rowOf)

serve(regionalLeadPoolList, poolManagers, (search, call) => listOf(poolOf(call), search))
serve(clueNewList, salesForce, (search, call) => listOf(readableBy(call), search))
// A reporter keeps seeing what he reported, even when the lead went to another region and he can't
// see it through ownership.
serve(myClueList, salesForce, (page, { member }) =>
  listOf(one => [one.memberId, one.reporterId].includes(member.id), page),
)
serve(clueNewAllClue, salesForce, (search, { member }) =>
  listOf(one => one.memberId === member.id && one.status !== clueStatuses.closed, search),
)

// Object.entries turns the status keys into strings, hence the Number before comparing. The total
// is taken from the matches themselves, not summed from the tabs.
serve(regionalLeadPoolTabCount, poolManagers, (search, call) => {
  const all = found(poolOf(call), search)
  const counts = Object.entries(clueCountKeys).map(([status, key]) => [
    key,
    all.filter(one => one.status === Number(status)).length,
  ])
  return { totalCount: all.length, ...Object.fromEntries(counts) }
})

serve(clueNewDetail, salesForce, ({ clueId }, call) => {
  const lead = regionalLeads.where('number', clueId).at(0)
  // A lead that the caller may not read gets the same answer as a number that doesn't exist.
  refuseUnless(lead && readableBy(call)(lead), '线索不存在', 404)
  const row = rowOf(lead)
  return {
    ...row,
    clueChannelName: lead.channelName,
    intentionCarTypeName: lead.modelName,
    subCompanyName: row.clueCompany,
    subCompanyId: branchOf(lead),
    clueDynamicInfoList: lead.history,
    canCloseClue: wasContacted(lead),
    isOwn: lead.memberId === call.member.id,
  }
})

/** From now on the lead is this person's, or nobody's to visit. Who gives it up himself has no visits to it any more. */
function passOn(
  lead: Stored<SalesLead>,
  memberId: number | undefined,
  content: string,
  by: Stored<Member>,
  changes: Partial<SalesLead>,
) {
  // Taken before the note, which may replace the owner. compact drops the gap that an ownerless
  // lead would leave in the list.
  const formerIds = compact([...(lead.formerIds ?? []), lead.memberId])
  noteOnLead(lead, content, by.id, { ...changes, formerIds })
  // The visits are matched by the owner that `lead` held when it was passed in. This runs after
  // the note has stored the new owner, so `lead` must still carry the former one.
  const isTheirs = (one: Visit) => one.clueNum === lead.number && one.memberId === lead.memberId
  if (memberId) passVisits(salesVisits, isTheirs, memberId)
  else
    for (const visit of salesVisits.visits.all(one => isTheirs(one) && isOpen(salesVisits, one)))
      cancelVisit(salesVisits, visit)
}

/**
 * The owner and his unit come after `changes` and win over them: a region sent along sets the
 * regionCode, but the unit is still the assignee's. The assignee must belong to a unit. isHandedOn
 * makes the lead a to-do for him even if it had been called before. An empty reason leaves out the
 * colon.
 */
const assign = (
  lead: Stored<SalesLead>,
  { id: memberId, name }: Stored<Member>,
  by: Stored<Member>,
  reason?: string,
  changes?: Partial<SalesLead>,
) =>
  passOn(lead, memberId, `分配给${name}${reason ? `：${reason}` : ''}`, by, {
    ...changes,
    memberId,
    unitId: unitOf(memberId)!.id,
    isHandedOn: true,
  })

/** A customer whom a colleague has by now stays his. */
function customerGoingWith({ customerId, memberId }: SalesLead) {
  // The customer moves along if he is unowned or belongs to the lead's present owner, so this has
  // to be asked before the lead is assigned.
  const customer = salesMarket.customers.get(customerId)
  const isFree = customer?.customerStatus === customerStatuses.unowned || customer?.accountId === memberId
  return isFree ? customer : undefined
}

serve(regionalLeadPoolAssign, poolManagers, (sent, call) => {
  const { clueIds, responsibleNames, assignAccountId, assignReason } = sent
  refuseWrong(batchChecks(clueIds))
  const managed = unitsInChargeOf(call.member.id)
  // The assignee has to be among the salespeople of the units that the caller manages, even for a
  // caller who may read every lead.
  const assignee = salesPeople(managed).find(one => one.id === assignAccountId)
  refuseUnless(assignee, '请选择被分配人')
  const inPool = poolOf(call)
  // A repeated number is handled once. A refusal at the second lead comes after the first was
  // written; the batch test expects the first to be unchanged even then.
  for (const number of uniq(clueIds)) {
    const lead = regionalLeads.where('number', number).at(0)
    refuseUnless(lead && inPool(lead), `线索${number}不存在`)
    refuseUnless(lead.status !== clueStatuses.closed, `线索${number}已关闭，不能分配`)
    // The position is looked up in clueIds as sent, since uniq may have shifted the places. A name
    // that differs from the present one means the owner changed after the caller's list was
    // loaded. Without names the check compares the present name with itself and passes.
    const seen = responsibleNames?.[clueIds.indexOf(number)] ?? nameOf(lead.memberId)
    refuseUnless(seen === nameOf(lead.memberId), `线索${number}的责任人已变更，请重新选择`)
    const customer = customerGoingWith(lead)
    refuseUnless(!customer || managed.has(customer.unitId!), `线索${number}的客户不在您的区域，不能分配`)
    // Of a whole page of leads, some may be his already.
    if (lead.memberId !== assignee.id) assign(lead, assignee, call.member, assignReason?.trim())
    // Also runs when the lead was the assignee's already, so an unowned customer still becomes
    // his.
    if (customer) makeResponsible(salesMarket, customer, assignee.id)
  }
})

serve(checkClueByPhone, salesForce, ({ phone }) => ({ clueExists: isKnownPhone(phone) }))

serve(manualImport, salesForce, (reported, { member }) => {
  for (const { name, phone, registrationProvince, registrationCity } of reported) {
    refuseWrong(contactChecks(name, phone, registrationProvince))
    // The city decides, and the province steps in when no city was sent. A region outside the
    // reporter's own leaves the lead ownerless, to wait in the pool of the unit serving it.
    const regionCode = registrationCity || registrationProvince
    const isOwn = partOf(member.id)(regionCode) && unitOf(member.id)
    addRegionalLead({
      name,
      phone,
      regionCode,
      unitId: unitServing(regionCode),
      channelName: flowChannel,
      reporterId: member.id,
      memberId: isOwn ? member.id : undefined,
    })
  }
})

serve(addOperateRecord, salesForce, ({ clueNum }, { member }) => {
  const passed = regionalLeads
    .where('number', clueNum)
    .find(one => one.memberId !== member.id && one.formerIds?.includes(member.id))
  noteContact(passed ?? ownLead(clueNum, member.id), called, member.id)
})

/**
 * Codes follow from the position: the second detail of the third group is 3 * 100 + 2 = 302.
 * Closings are stored with these codes, so inserting a group or detail in the middle changes what
 * stored ones mean. A fourth group would collide with alreadyCustomer.
 */
const closeReasons = Object.entries({
  无购车意向: ['暂无购车计划', '仅咨询价格', '资金不足'],
  已购其他品牌: ['价格原因', '产品原因', '服务原因'],
  无效线索: ['空号或错号', '多次无法接通'],
}).map(([name, details], index) => ({
  code: index + 1,
  name,
  children: details.map((detail, place) => ({ code: (index + 1) * 100 + place + 1, name: detail })),
}))
/** The customer book closes a lead with it when the customer is there already. */
const alreadyCustomer = 4

serve(closeReasonOptions, salesForce, () => closeReasons)

serve(clueNewCloseClue, salesForce, ({ clueId, ...closing }, { member }) => {
  const lead = openLead(clueId, member)
  refuseUnless(lead, '线索不存在')
  // Both codes have to fit together: 1 with 201 finds nothing.
  const reason = closeReasons
    .find(one => one.code === closing.closeReason)
    ?.children.find(one => one.code === closing.closeReasonSecond)
  // An existing customer needs neither a call nor a reason nor a remark. Otherwise the missing
  // contact is reported first.
  if (closing.closeReason !== alreadyCustomer) {
    refuseUnless(wasContacted(lead), contactFirst)
    refuseUnless(reason, '请选择关闭原因')
    refuseUnless(closing.closeRemark, '请输入具体原因')
  }
  const why = reason ? `${reason.name}，${closing.closeRemark}` : '客户已存在'
  // No memberId among the changes, so a closed lead keeps its owner while his open visits to it
  // are cancelled.
  passOn(lead, undefined, `关闭线索：${why}`, member, { status: clueStatuses.closed, closing })
})

/**
 * Shared by the candidate list and the transfer, so both draw on the same colleagues: the lead's
 * branch and the units directly below it, without the member himself.
 */
function transferable(clueId: string, member: Stored<Member>) {
  const lead = openLead(clueId, member)
  refuseUnless(lead, '线索不存在')
  // The 0 stands in for a lead without a unit. An undefined would match units whose parentId is
  // undefined.
  const units = salesUnits.all(one => [one.id, one.parentId].includes(branchOf(lead) ?? 0))
  return {
    lead,
    colleagues: salesPeople(new Set(units.map(one => one.id))).filter(one => one.id !== member.id),
  }
}

serve(clueTransferCandidates, salesForce, ({ clueId, nameOrPhone }, { member }) =>
  transferable(clueId, member)
    .colleagues.filter(one => finds(nameOrPhone, one.name, one.domainAccount))
    .slice(0, 30)
    .map(({ id, name, domainAccount }) => ({ id, name, domainAccount })),
)

serve(clueNewTransfer, salesForce, ({ clueId, accountId, regionCode = '', transferReason }, { member }) => {
  const { lead, colleagues } = transferable(clueId, member)
  // Without a region this stays undefined, and spreading it later changes nothing.
  const region = regionCode ? { regionCode, unitId: unitServing(regionCode) } : undefined
  if (accountId) {
    const assignee = colleagues.find(one => one.id === accountId)
    refuseUnless(assignee, '请选择被分配人')
    return assign(lead, assignee, member, '', region)
  }
  // A province code such as 32 is too short, a city code such as 3201 passes. A transfer to a
  // colleague has returned by now and needs neither city nor reason.
  refuseUnless(regionCode.length >= 4, '请选择市')
  refuseUnless(transferReason?.trim(), '请输入分配原因')
  // The explicit undefined clears the owner, which leaving the key out would not do. The lead then
  // waits in the pool of the unit that serves the new region.
  passOn(lead, undefined, `转至${regionNameOf(regionCode)}：${transferReason}`, member, {
    ...region,
    memberId: undefined,
  })
})
