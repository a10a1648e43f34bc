/*
 * Serves salespeople's applications for customer visits to the factory, from draft through
 * approval to feedback. Saving and submitting share storeApplication, which renews the company
 * data from the customer book; submitting then checks the stored result and starts an approval
 * request. The outcome of that request comes back through the callback given to approvalKind,
 * which sets the next status. Loading the module also registers to-dos and a listener that carries
 * corrected contacts from the customer book into the visitor lists.
 */
import dayjs from 'dayjs'
import { omit, pick } from 'es-toolkit'
import { factory, salesForce } from '@/api/audience'
import * as rules from '@/api/marketing/inspectionRules'
import { itineraryChecks } from '@/api/marketing/itineraryRules'
import * as api from '@/api/marketing/returnToCompanyInspection'
import { isSame } from '@/utils/form'
import { minus, times } from '@/utils/money'
import { approvalKind, approvals, unlinkRequests, withdraw } from '@server/core/approvals'
import { isDay, nowText, today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { nameOf } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { statusChanged, refuseNegative, refuseUnless, refuseWrong } from '@server/core/refusal'
import { newSecret } from '@server/core/secret'
import { serve, type Call } from '@server/core/serve'
import { correctedContact } from '@server/marketing/customerBook/entries'
import { newestFirst, readsWorkOf } from '@server/marketing/contracts/contracts'
import { managersOf } from '@server/marketing/salesOrganisation'
import { salesMarket } from '@server/marketing/salesCustomers'
import { refusalsIn, todosAbout } from '@server/office/todos'
import { companyOf, customersOf, withPresentCompanies } from './companies'
import { textOf } from './dictionaries'
import type { Application } from './kinds'
import { applications } from './records'
import { kind, pageOfApplication, requestOf } from './requests'

const { draft, inApproval, rejected, approved, withdrawn } = api.inspectionStatuses

const ownApplications = visible(applications, '申请单', ({ ownerId }, { member }) => ownerId === member.id)
/**
 * Wider than ownApplications: it also admits those who read the owner's work and the owner's
 * managers. Handlers that change an application look it up through ownApplications instead, so
 * being able to read one doesn't allow editing it.
 */
const seenApplications = visible(
  applications,
  '申请单',
  ({ ownerId }, call) => readsWorkOf(ownerId, call) || managersOf(ownerId).includes(call.member.id),
  one => one.approvalId,
)
/** Matches the application with this id, or with this number. */
const hasId = (id: string) => (one: Stored<Application>) => String(one.id) === id || one.inspectionNo === id

/** The `type` of all applications. */
const onlyType = 1

/**
 * Builds the view of an application anew for each read; the derived fields are not stored. The
 * fields of basicInfo lie flat at the top level and come first, so that the application's own
 * fields win over equal names.
 */
function applicationDetail(application: Stored<Application>): api.InspectionDetail {
  const { id, inspectionNo, status, approvalId, ownerId, basicInfo, visitorList, budgetList } =
    withPresentCompanies(application)
  const mainGuest = visitorList.find(one => one.isMainGuest === 1)
  const accompanyCount = rules.escortCount(basicInfo)

  function overAmountOf({ budgetItem, applyAmount }: api.BudgetEntry) {
    const { each, withEscorts } =
      rules.costStandard.find(one => one.item === textOf('budget_item', budgetItem)) ?? {}
    // The limit is the rate per head times the heads. With a rate of 100, 3 visitors and 2 escorts
    // it is 500 if escorts count for the item, so an applied 600 is over by '100'. An item without
    // a rate gives ''.
    const over = minus(applyAmount, times(each, visitorList.length + (withEscorts ? accompanyCount : 0)))
    return each && over > 0 ? String(over) : ''
  }

  // Spreading `false` adds nothing, so rejectedReason exists just for a rejected application. It
  // is the comment on the last log entry of its request.
  return {
    ...basicInfo,
    ...pick(application, ['inspectionNo', 'status', 'createTime', 'actualCost', 'itineraryList']),
    id: String(id),
    type: String(onlyType),
    orderNo: inspectionNo,
    statusName: textOf('status', status),
    visitTypeName: textOf('visit_type', basicInfo.visitType),
    accountName: nameOf(ownerId),
    ...(status === rejected && { rejectedReason: approvals.get(approvalId)?.log.at(-1)?.comment }),
    accompanyCount,
    mainGuestName: mainGuest?.visitorName,
    mainGuestPosition: mainGuest?.position,
    visitorCount: visitorList.length,
    totalBudget: rules.appliedSum(budgetList),
    visitorList: visitorList.map(one => ({
      ...one,
      genderName: ['女', '男'][one.gender as number],
      isMainGuestName: ['否', '是'][one.isMainGuest as number],
    })),
    budgetList: budgetList.map(one => ({
      ...one,
      overAmount: overAmountOf(one),
      approvedAmount: status === approved ? one.applyAmount : '',
    })),
  }
}

serve(api.listBackCompanyInspection, salesForce, ({ inspectionNo, type, ...page }, call) => {
  // The type is compared strictly, so any other value gives an empty list.
  const found = ownApplications(call).all(one => type === onlyType && finds(inspectionNo, one.inspectionNo))
  return pageOf(newestFirst(found), page, applicationDetail)
})

// The id may also be an inspection number, which is what the link in the feedback to-do carries.
serve(api.detailBackCompanyInspection, factory, ({ id }, call) =>
  applicationDetail(seenApplications.readableBy(call).need(hasId(id))),
)

serve(api.visitorList, salesForce, ({ name, ...page }, { member }) =>
  pageOf(
    customersOf(member.id).filter(one => finds(name, one.name)),
    page,
    companyOf,
  ),
)

/** The fewest trucks for each reception level. An inspection's grades are numbered in the same order. */
const leastTrucks = [50, 30, 10, 0]

serve(api.calculateReceptionCategory, salesForce, ({ basicInfo: info }) => {
  // An inspection takes its place from the chosen grade: '2' gives place 1. Other visits take the
  // first threshold they reach, which needs leastTrucks in descending order: 35 trucks miss 50 but
  // reach 30, so place 1 as well.
  const place =
    info.visitType === api.visitReasons.inspection
      ? Number(info.receptionFeeLevelDetail) - 1
      : leastTrucks.findIndex(least => Number(info.intentionCarNum) >= least)
  // A missing grade or a number that can't be read gives place NaN or -1, where the array has
  // nothing, so the fallback applies.
  const level = rules.receptionLevels[place] ?? '普通级'
  // A level already set for a customer stays; the calculated one just fills gaps. The answer keeps
  // the order of customerList.
  return info.customerList.map(one => ({ customerType1: one.customerType1 || level }))
})

const editable: Application['status'][] = [draft, rejected, withdrawn]
const step = steps(applications, 'status', { submit: [editable, inApproval] })

/**
 * A withdrawn request makes the application a draft again, not a withdrawn one.
 */
const statusAfter = { passed: approved, rejected, withdrawn: draft }
/**
 * Finds the application by the request's id. Submitting again overwrites approvalId, so an
 * application points to its latest request.
 */
const requests = approvalKind(
  kind,
  ({ id }, outcome) =>
    void applications.update(applications.only({ approvalId: id }).id, { status: statusAfter[outcome] }),
)
// A refused application is a to-do until the day of the visit. Later it can't be submitted again.
refusalsIn(
  applications,
  ({ status, basicInfo, approvalId }) => status === rejected && basicInfo.arriveTime! > today() && approvalId,
)

type Content = Pick<Application, 'basicInfo' | keyof api.InspectionLists>

/**
 * Used for new applications and for copies. Number, owner, status and time are set after the
 * content, so they can't come from it.
 */
const insertDraft = (content: Content, ownerId: number) =>
  applications.insert({
    ...content,
    ownerId,
    inspectionNo: orderNumber('HS'),
    status: draft,
    createTime: nowText(),
  })

const withIds = <Entry extends { id?: string }>(entries: Entry[]) =>
  entries.map(one => ({ ...one, id: one.id || newSecret() }))

/** Stores an application as a draft, or changes one that isn't in approval. */
function storeApplication(sent: api.BackCompanyInspection, call: Call) {
  // Both the sent and the stored version get present customer ids, so that the comparison by
  // customerId below still matches if the book now keeps a customer under another id.
  const { id, basicInfo, visitorList, itineraryList, budgetList } = withPresentCompanies(sent)
  const before = id ? withPresentCompanies(ownApplications(call).need(id)) : undefined
  // An application in approval or approved must not change, since its approvers decide on what
  // they were shown.
  refuseUnless(!before || editable.includes(before.status), statusChanged, 409)
  // Negative numbers are refused even in a draft. Missing entries are accepted here; the complete
  // checks run on submission.
  refuseNegative({ 意向购车台数: basicInfo.intentionCarNum, 预计往返里程: basicInfo.estimatedMileage })
  for (const { applyAmount } of budgetList) refuseNegative({ 预算金额: applyAmount })

  // The data of customers come from the customer book. For a customer who has a new owner they stay as stored.
  const customerList = basicInfo.customerList.map(({ customerId, customerName, customerType1 }) => {
    // A company typed in by hand has no entry in the book, so just its name and level are kept.
    if (!customerId) return { customerName, customerType1 }
    const customer = customersOf(call.member.id).find(one => String(one.id) === customerId)
    // The contacts are left out, as the visitor list holds the people who come. If the caller no
    // longer looks after the customer, the company stored before serves instead; a new application
    // has none, so the customer is refused.
    const company = customer
      ? omit(companyOf(customer), ['contactInfos'])
      : before?.basicInfo.customerList.find(one => one.customerId === customerId)
    refuseUnless(company, `${customerName}不是您的客户`)
    // The level is the one field taken from the sent data, because it is chosen per visit.
    return { ...company, customerType1 }
  })
  // applicationDetail calculates overAmount and approvedAmount on each read. A client that sends a
  // shown application back includes them, so they are dropped before storing.
  const content = {
    basicInfo: { ...basicInfo, customerList },
    visitorList: withIds(visitorList),
    itineraryList: withIds(itineraryList),
    budgetList: withIds(budgetList.map(one => omit(one, ['overAmount', 'approvedAmount']))),
  }
  // The update carries content alone, so a rejected application stays rejected until it is
  // submitted.
  return before ? applications.update(before.id, content) : insertDraft(content, call.member.id)
}

serve(api.saveBackCompanyInspection, salesForce, (sent, call) => ({
  id: String(storeApplication(sent, call).id),
}))

serve(api.submitBackCompanyInspection, salesForce, (sent, call) => {
  const application = storeApplication(sent, call)
  // The checks read the stored application, which holds the company data from the book instead of
  // what was sent.
  const { basicInfo, visitorList, itineraryList, budgetList } = application
  refuseWrong([
    ...rules.basicChecks(basicInfo),
    ...rules.visitorsChecks(visitorList),
    ...itineraryChecks(itineraryList),
    ...rules.budgetChecks(budgetList),
  ])
  refuseUnless(isDay(basicInfo.arriveTime) && isDay(basicInfo.returnTime), '日期不正确')
  // The empty array drops companies without an id, so names typed by hand are not compared. Ids
  // '7', none and '7' give two picked but one distinct, which is refused.
  const picked = basicInfo.customerList.flatMap(one => one.customerId || [])
  refuseUnless(new Set(picked).size === picked.length, '该公司已添加')
  // The request starts before the status changes, because its id is stored in the same step. The
  // outcome finds the application by that id.
  step.submit(application, { approvalId: requests.start(requestOf(application)).id })
  return { id: String(application.id) }
})

/** The caller's application, which must be in one of these states. */
function ownApplicationIn(statuses: Application['status'][], id: string, call: Call) {
  const application = ownApplications(call).need(hasId(id))
  // Checked after the lookup, so the status of someone else's application is not revealed by this
  // refusal.
  refuseUnless(statuses.includes(application.status), statusChanged, 409)
  return application
}

serve(api.cancelBackCompanyInspection, salesForce, ({ id }, call) => {
  // Sets no status here: the outcome `withdrawn` of the request leads through statusAfter to a
  // draft.
  withdraw(ownApplicationIn([inApproval], id, call).approvalId, call.member)
  return true
})

/** A copied application without past days, which have to be chosen anew. */
const withoutPastDays = <Part>(part: Part): Part =>
  JSON.parse(JSON.stringify(part), (_, value) =>
    /^\d{4}-\d\d-\d\d$/.test(value) && value < today() ? '' : value,
  )

serve(api.copyBackCompanyInspection, salesForce, ({ id }, call) => {
  // Approval, cost and feedback stay behind with the original.
  const content = pick(ownApplicationIn([approved], id, call), [
    'basicInfo',
    'visitorList',
    'itineraryList',
    'budgetList',
  ])
  // Yesterday's day becomes '', today's stays. Values with a time, such as the recordDate of an
  // order, don't match the pattern and are kept. The trip through JSON also makes a deep copy, so
  // the draft shares no lists with the original.
  return String(insertDraft(withoutPastDays(content), call.member.id).id)
})

serve(api.deleteBackCompanyInspection, salesForce, ({ id }, call) => {
  const application = ownApplicationIn([draft, withdrawn], id, call)
  applications.remove(application.id)
  // A draft may have been in approval before, so requests can still refer to the page of the
  // removed application.
  unlinkRequests(pageOfApplication(application.id))
  return true
})

serve(api.getInspectionFeedback, salesForce, ({ id }, call) => {
  const application = seenApplications.readableBy(call).need(hasId(id))
  return { application: applicationDetail(application), feedback: application.feedback }
})

serve(api.saveInspectionFeedback, salesForce, ({ id, ...feedback }, call) => {
  refuseWrong(rules.feedbackChecks(feedback))
  refuseUnless(
    feedback.suggestion.length <= rules.longestSuggestion,
    `意见和建议不能超过${rules.longestSuggestion}字`,
  )
  // Saving again replaces the earlier feedback and its time. toldAt is what marks the to-do below
  // as finished.
  applications.update(ownApplications(call).need(hasId(id)).id, { feedback, toldAt: nowText() })
})

// The guide reclaims his expenses with the feedback, to which only this to-do leads.
todosAbout(applications, (some, member) =>
  some
    .filter(one => one.status === approved && one.actualCost === undefined && one.ownerId === member.id)
    .filter(one => one.basicInfo.returnTime! < today())
    .map(({ inspectionNo, basicInfo: { customerList, returnTime }, toldAt }) => ({
      bizNo: inspectionNo,
      bizTypeDesc: '回司考察反馈',
      title: `${customerList[0].customerName}来访已结束，请填写反馈单`,
      appUrl: `/marketing/crm/returnToCompanyInspection/applicationForm/feedback?id=${inspectionNo}`,
      submitted: dayjs(returnTime).add(1, 'day'),
      finished: toldAt,
    })),
)

/**
 * Visitors follow their contacts in the customer book until they have left, since the person who fetches them calls
 * these numbers.
 */
salesMarket.onChange.push((before, after) => {
  const contactOf = ({ companyId, visitorName: name, phone }: api.Visitor) =>
    isSame(companyId, after.id) ? correctedContact(before, after, { name, phone }) : undefined
  // A visit without a return day counts as not over, and one that ends today still gets
  // corrections. The status doesn't matter, so applications in approval are corrected too.
  const isCorrected = ({ basicInfo, visitorList }: Application) =>
    (!basicInfo.returnTime || basicInfo.returnTime >= today()) && visitorList.some(contactOf)
  for (const { id, visitorList } of applications.all(isCorrected))
    applications.update(id, {
      visitorList: visitorList.map(visitor => {
        // Other visitors in the same list pass through unchanged, and a corrected one keeps
        // everything but name and phone.
        const contact = contactOf(visitor)
        return contact ? { ...visitor, visitorName: contact.name, phone: contact.phone } : visitor
      }),
    })
})
