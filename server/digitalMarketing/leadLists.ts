/*
 * Serves the lead lists of store staff: their own leads, those within their reach, what today asks
 * for, and the failed ones. Each request picks a set through `ownLeads` or `reachableLeads`,
 * narrows it by a state that `stateOf` derives from stage and next call, and passes it through
 * `foundLeads` and `pageOf`. No state is stored, so a lead can change its tab merely because time
 * has passed.
 */
import { storeStaff } from '@/api/audience'
import * as api from '@/api/digitalMarketing/leadLists'
import { timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { daysSince, inState, isFrozen, stateOf, waitingTransfer, type Lead } from './lead'
import { isPending } from './pending'
import { checkManager, ownLeads, reachableLeads } from './records'
import { chipsOf, foundLeads, goodsOf, waitingTransferTexts, summaryOf, textsOf } from './views'

const idsOf = ({ id }: Stored<Lead>) => ({ id: String(id), clueId: String(id) })

/**
 * Tabs count from 1 in the order of `myStates`. A state that isn't among them gives 0, and such a
 * lead shows up only when no tab is asked for.
 */
const myTabOf = (lead: Lead) => api.myStates.indexOf(stateOf(lead)) + 1

serve(api.getMyClueList, storeStaff, ({ reqStatus, customerData, ...page }, call) => {
  const inTab = ownLeads(call).all(lead => !reqStatus || myTabOf(lead) === reqStatus)
  const rows = pageOf(foundLeads(inTab, customerData), page, lead => {
    const texts = textsOf(lead)
    const goods = goodsOf(lead)
    return {
      ...summaryOf(lead),
      ...idsOf(lead),
      reqStatus: myTabOf(lead),
      intentCarType: texts.intentionCarTypeName,
      workingCondition: texts.workingCondition,
      defineTag: lead.details.defineTag,
      orderGoodsName: goods.name,
      orderStatus: goods.status,
      orderNum: goods.count,
    }
  })
  return { ...rows, pageSize: page.pageSize }
})

serve(api.getPrivateClueList, storeStaff, ({ reqStatus, customerData, ...page }, call) =>
  pageOf(foundLeads(reachableLeads(call).all(reqStatus && inState(reqStatus)), customerData), page, lead => {
    const texts = textsOf(lead)
    const goods = goodsOf(lead)
    return {
      ...summaryOf(lead),
      id: String(lead.id),
      reqStatus: stateOf(lead),
      intentionCarTypeName: texts.intentionCarTypeName,
      clueLabel: chipsOf(lead),
      userName: texts.salesName,
      goodsName: goods.name,
      orderStatus: goods.status,
      assignToCenterTime: timeText(lead.issued),
    }
  }),
)

/** Whether a lead is to be done today, or has changed today. */
const isOfToday = (lead: Lead) =>
  isPending(lead) || [lead.stageSince, lead.notes.at(-1)?.at].some(time => time && daysSince(time) === 0)
/**
 * A waiting transfer outranks the state, so such a lead counts under `transfer` and `all`, but not
 * under its state as well.
 */
const todayTabOf = (lead: Lead) => (waitingTransfer(lead) ? 'transfer' : stateOf(lead))
const inTodayTab = (tab: api.TodayTab) => (lead: Lead) =>
  isOfToday(lead) && ['all', todayTabOf(lead)].includes(tab)

serve(api.totalClueList, storeStaff, ({ tab, ...page }, call) => {
  return pageOf(foundLeads(reachableLeads(call).all(inTodayTab(tab))), page, lead => {
    // Typed loosely so that a tab without a status of its own yields undefined, and the row falls
    // back to the lead's stage.
    const special: Record<string, number> = api.todayStatus
    const texts = textsOf(lead)
    return {
      ...summaryOf(lead),
      ...idsOf(lead),
      ...waitingTransferTexts(lead),
      followStatus: special[todayTabOf(lead)] ?? lead.stage,
      intentCarType: texts.intentionCarTypeName,
      clueLabel: chipsOf(lead),
      followName: texts.salesName,
    }
  })
})
serve(api.todayClueNum, storeStaff, (_, call) => {
  // The counts use the same predicate as the list above, so a tab and its number follow one rule.
  const tabs: api.TodayTab[] = ['all', 'wait', ...api.myStates, 'transfer']
  return Object.fromEntries(tabs.map(tab => [tab, reachableLeads(call).all(inTodayTab(tab)).length]))
})

/** The periods of `timeStatus`, in days since the failure. */
const periods = [
  [0, Infinity],
  [0, 30],
  [0, 90],
  [0, 180],
  [181, Infinity],
]

serve(api.abortiveList, storeStaff, ({ type, timeStatus, customerData, ...page }, call) => {
  if (type === api.failedLists.store) checkManager(call)
  // Both ends are included and days are whole: a failure 180 days ago is in the fourth period, one
  // of 181 days in the last. An unknown `timeStatus` gets the first, which has no limit.
  const [least, most] = periods[timeStatus] ?? periods[0]
  const failed = (type === api.failedLists.store ? reachableLeads : ownLeads)(call)
    .all(inState('failed'))
    .filter(({ stageSince }) => daysSince(stageSince) >= least && daysSince(stageSince) <= most)
  // Sorted before paging, or the order would hold only within a page.
  const latestFirst = foundLeads(failed, customerData).sort((a, b) => b.stageSince - a.stageSince)
  // `failStatus` is 1 when this member may take the lead up now, and 0 while it is frozen for him.
  return pageOf(latestFirst, page, lead => ({
    ...summaryOf(lead),
    clueId: String(lead.id),
    failReason: lead.intention.failReason,
    lastFollowName: textsOf(lead).salesName,
    failStatus: Number(!isFrozen(lead, call.member.id)),
  }))
})
