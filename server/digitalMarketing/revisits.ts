/*
 * Serves the revisits that store staff make to a lead after the sale, from the lists and the
 * detail page to the saving of a call. A lead keeps its revisits in an array, and the lists look
 * only at the last one, while the detail and the save pick one by its visit type. Saving runs
 * through refusals first, then stores the call, and then may turn a recommended phone into a lead
 * of its own. The rows and answers are built by helpers that the routes share.
 */
import { pick } from 'es-toolkit'
import { storeManagers, storeStaff } from '@/api/audience'
import { valuesOf } from '@/api/digitalMarketing/leads'
import * as api from '@/api/digitalMarketing/revisits'
import { isDay, now, timeText, today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { referralChannel } from './config'
import { isDone, isLate, type Lead, type Revisit } from './lead'
import { addLead, assign, hasLead, leads, ownLeads, reachableLeads, takeUpAgain } from './records'
import { byRevisit, foundLeads, lastRemark, textsOf } from './views'

/**
 * Ids come from the position, so reordering the entries changes what a stored id means. 售后服务 is
 * third and gets id 3, and its second child 配件缺货 gets 3 * 10 + 1 = 31. More than ten children in
 * one group would run into the ids of the next.
 */
const problemTypes: api.ProblemType[] = Object.entries({
  产品质量: ['发动机', '变速箱', '电气'],
  销售服务: ['交车延误', '承诺未兑现'],
  售后服务: ['响应慢', '配件缺货'],
  其他: [],
}).map(([name, children], index) => ({
  id: index + 1,
  name,
  child: children.map((name, place) => ({ id: (index + 1) * 10 + place, name })),
}))
serve(api.getIssueType, storeStaff, () => problemTypes)

/**
 * Without a second argument this shows the last revisit, so a caller must first make sure that the
 * lead has one.
 */
const rowOf = (lead: Stored<Lead>, revisit = lead.revisits.at(-1)!): api.RevisitRow => ({
  ...pick(textsOf(lead), ['intentionCarTypeName', 'salesName']),
  id: String(lead.id),
  name: lead.name,
  phone: lead.phone,
  remark: lastRemark(lead),
  nextVisitTime: `${revisit.due} 23:59:59`,
  visitType: revisit.visitType,
  visitStatus: isDone(revisit)
    ? api.revisitStatuses.done
    : revisit.calls.length
      ? api.revisitStatuses.missed
      : api.revisitStatuses.untried,
  overdue: Number(isLate(revisit)),
})

/** The `tabType` under which a revisit waits. */
const tabOf = (revisit: Revisit) => (isDone(revisit) ? undefined : isLate(revisit) ? 3 : revisit.visitType)

// Both lists work alike and differ only in who may ask and which leads are searched.
for (const [operation, audience, among] of [
  [api.queryMyRevisitList, storeStaff, ownLeads],
  [api.queryRevisitList, storeManagers, reachableLeads],
] as const) {
  serve(operation, audience, ({ tabType, nameOrPhone, ...page }, call) => {
    // A finished revisit has no tab, so its lead appears only when no `tabType` is sent. The
    // length check must come first, because the later steps read the last revisit unconditionally.
    const inTab = among(call).all(
      ({ revisits }) => revisits.length > 0 && (!tabType || tabOf(revisits.at(-1)!) === tabType),
    )
    return pageOf(byRevisit(foundLeads(inTab, nameOrPhone)), page, rowOf)
  })
}

function revisitOf(lead: Lead, visitType: api.VisitType) {
  const revisit = lead.revisits.find(one => one.visitType === visitType)
  refuseUnless(revisit, '回访不存在')
  return revisit
}

serve(api.getRevisit, storeStaff, ({ clueId, visitType }, call) => {
  const lead = reachableLeads(call).need(clueId)
  // The history covers the calls of all revisits, newest first, although the row above it shows
  // just the requested one.
  const calls = lead.revisits.flatMap(one => one.calls).toReversed()
  return {
    ...rowOf(lead, revisitOf(lead, visitType)),
    calls: calls.map(({ at, ...one }) => ({ ...one, time: timeText(at) })),
  }
})

function nextDayOf({ nextVisitTime }: api.RevisitCall) {
  // Only the day part counts, as a revisit stores its due date without a time. Today is accepted,
  // and a missing or past day is refused.
  const day = nextVisitTime?.slice(0, 10) ?? ''
  refuseUnless(isDay(day) && day >= today(), '请选择下次回访时间')
  return day
}

/** The customer's answers that belong to this kind of call. */
function answersOf(sent: api.RevisitCall): Partial<api.RevisitCall> {
  const said = pick(sent, ['evaluation', 'remark'])
  if (api.isAskedToRecommend(sent)) return { ...said, ...pick(sent, ['recommendName', 'recommendPhone']) }
  if (sent.evaluation) return said
  // The ids 2 and 20 lead to 销售服务 and its child 交车延误, which gives the name 销售服务/交车延误.
  const [typeId, subTypeId] = valuesOf(sent.problemType).map(Number)
  const type = problemTypes.find(one => one.id === typeId)
  const subType = type?.child?.find(one => one.id === subTypeId)
  // A type that has children needs one of them, while 其他 has none and is accepted alone.
  refuseUnless(type && (subType || !type.child?.length), '请选择问题类型')
  const problemTypeName = subType ? `${type.name}/${subType.name}` : type.name
  return { ...said, ...pick(sent, ['feedback', 'problemType']), problemTypeName }
}

serve(api.saveRevisit, storeStaff, ({ clueId, ...sent }, call) => {
  const { visitType, phoneConnected } = sent
  const lead = reachableLeads(call).need(clueId)
  const revisit = revisitOf(lead, visitType)
  // A finished revisit takes no more calls, which also keeps a repeated save from adding a second
  // follow-up or lead.
  refuseUnless(!isDone(revisit), '该回访已完成')
  refuseWrong(api.revisitChecks(sent))
  const answers = phoneConnected ? answersOf(sent) : {}
  // `with` copies the array and leaves the stored one untouched. A missed call stays on the same
  // revisit and moves its due day, whereas a connected one keeps the day.
  const revisits = lead.revisits.with(lead.revisits.indexOf(revisit), {
    visitType,
    due: phoneConnected ? revisit.due : nextDayOf(sent),
    calls: [...revisit.calls, { ...answers, visitType, phoneConnected, at: now() }],
  })
  // The second revisit exists only after a connected first one. A bad day is refused here, before
  // anything is stored.
  if (phoneConnected && visitType === api.revisitTypes.first)
    revisits.push({ visitType: api.revisitTypes.second, due: nextDayOf(sent), calls: [] })
  leads.update(lead.id, { revisits })

  const { recommendPhone: phone } = answers
  const told = answers.recommendName?.trim()
  // An existing lead is taken up again if possible. A new one is added only if that fails and no
  // lead has this phone.
  if (!phone || takeUpAgain(phone, `由${lead.name}推荐`, { name: told }) || hasLead(phone)) return
  const name = told || `${lead.name}的朋友`
  const { storeId, place, ownerId } = lead
  const recommended = addLead({ name, phone, channel: referralChannel, storeId, place })
  if (ownerId) assign(recommended, ownerId)
})
