/*
 * Moves leads between stores when their registration city belongs to another one. A request is
 * appended to the lead's transfers as waiting, and the lead stays where it is until a manager of
 * the giving store decides. Agreeing moves the lead, and either decision is pushed to the person
 * who asked. The lists at the end show these transfers as referrals, at most one row for each
 * lead.
 */
import { storeManagers, storeStaff } from '@/api/audience'
import {
  myRetransferList,
  referralAudits,
  referralStatus,
  retransferList,
  type Referral,
} from '@/api/digitalMarketing/leadLists'
import * as api from '@/api/digitalMarketing/leads'
import type { Paging } from '@/api/operation'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { members } from '@server/core/people'
import { pushOutcome } from '@server/core/push'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { movedTo, waitingTransfer, type Lead, type Transfer } from './lead'
import { leadInWork, leads, reachableLeads } from './records'
import { placeOfCity, storeOf, storeServing, storeWithId } from './stores'
import { pageOfLead } from './todos'
import { goodsOf, isFound, placeText, textsOf } from './views'

const { stages } = api

/**
 * Stages are compared as numbers, so everything from `signed` upwards is barred.
 */
const checkMayMove = (lead: Lead) =>
  refuseUnless(lead.stage < stages.signed, '已下定、已成单或暂败的线索不能转移')

/** Changes a lead's place. For a city of another store, this asks for a transfer. */
export function changePlace(lead: Stored<Lead>, place: api.Registration, { member }: Call) {
  // At most one transfer may wait on a lead, because the decision looks for the waiting one
  // without being told which. Even a change within the same store is refused meanwhile.
  refuseUnless(!waitingTransfer(lead), '该线索已有转推在审批中')
  const target = storeServing(place.registrationCity)
  // A city that no store serves, or that the lead's own store serves, needs no approval. The place
  // changes at once, at any stage, as the stage check comes later.
  if (!target || target.id === lead.storeId) return void leads.update(lead.id, { place })
  checkMayMove(lead)
  // Both places are kept in the transfer, since the lead's own place is overwritten once the move
  // is agreed.
  const transfer: Transfer = {
    memberId: member.id,
    from: lead.storeId,
    to: target.id,
    before: lead.place,
    after: place,
    state: 'waiting',
    at: now(),
  }
  leads.update(lead.id, { transfers: [...lead.transfers, transfer] })
}

serve(api.transferClue, storeStaff, ({ clueId, targetCenterId, afterCity }, call) => {
  // The target sent by the page must be the store that really serves the city. For 3201 that is
  // store 2, so any other id is refused.
  refuseUnless(storeServing(afterCity)?.id === targetCenterId, '未找到目标交付中心')
  const place = placeOfCity(afterCity)
  changePlace(leadInWork(clueId, call), place, call)
})

serve(api.getClueTransferCount, storeStaff, ({ clueId }, call) => {
  const { transfers } = reachableLeads(call).need(clueId)
  // Waiting and rejected requests do not count, only moves that took place.
  return transfers.filter(one => one.state === 'agreed').length
})

/** The leads for which the caller's store was asked for a transfer, also if another manager has decided by now. */
const askedLeads = visible(leads, '线索', ({ transfers }, call) =>
  transfers.some(one => one.from === storeOf(call).id),
)

serve(api.agreeAndRejct, storeManagers, ({ clueId, status }, call) => {
  const lead = askedLeads(call).need(clueId)
  const transfer = waitingTransfer(lead)
  // A second decision finds no waiting transfer and ends here. The store is compared again because
  // the lead is also visible through older transfers, while the waiting one may belong to another
  // store.
  refuseUnless(transfer?.from === storeOf(call).id, '该转推已处理')
  const agrees = status === api.transferDecisions.agree
  // The lead may have been signed since the request, so the stage is checked again. Rejecting
  // stays possible at any stage.
  if (agrees) checkMayMove(lead)
  // The decision and the move go into one update, so an agreed transfer is not stored without its
  // new store. On a rejection the last spread adds nothing.
  leads.update(lead.id, {
    transfers: lead.transfers.with(lead.transfers.indexOf(transfer), {
      ...transfer,
      state: agrees ? 'agreed' : 'rejected',
      decided: now(),
    }),
    ...(agrees && movedTo(lead, transfer.to, transfer.after)),
  })
  pushOutcome(
    transfer.memberId,
    '线索转推',
    `线索“${lead.name}”申请转到${storeWithId(transfer.to).name}`,
    agrees,
    agrees ? '/digitalMarketing/clue/myReferrals/index' : pageOfLead(lead),
  )
})

/** A transfer as the lists show it, where it is called a referral. */
function referralOf(lead: Lead, transfer: Transfer): Referral {
  // The following store is shown only after the decision. It is the lead's present store, which
  // can differ from the target after a further move.
  const waits = transfer.state === 'waiting'
  const goods = goodsOf(lead)
  return {
    name: lead.name,
    phone: lead.phone,
    followStatus: String(lead.stage),
    auditStatus: waits ? referralAudits.waiting : referralAudits.decided,
    recommenderName: members.get(transfer.memberId)?.name,
    registrationBeforeName: placeText(transfer.before),
    beforeCenterName: storeWithId(transfer.from).name,
    targetCenterName: storeWithId(transfer.to).name,
    followCenterName: waits ? undefined : storeWithId(lead.storeId).name,
    orderCommodityName: goods.name,
    orderNum: goods.count,
    failReason: textsOf(lead).failReasonName,
  }
}

/** The tab of a referral. All stages from the first call to the purchase share one tab. */
function tabOf({ auditStatus, followStatus }: Referral) {
  // Waiting must be tested before the stage, or a waiting referral would land in the tab of its
  // stage.
  if (auditStatus === referralAudits.waiting) return referralStatus.inApproval
  // Both ends are excluded: `firstCall` already gives the right tab as its own text, and `won` has
  // a tab of its own.
  return Number(followStatus) > stages.firstCall && Number(followStatus) < stages.won
    ? String(stages.firstCall)
    : followStatus
}

function referrals(
  { status, customerData, ...page }: { status: string; customerData?: string } & Paging,
  isListed: (transfer: Transfer) => boolean,
) {
  const rows = leads
    .all(lead => isFound(lead, customerData))
    .flatMap(lead => {
      // The latest transfer that fits is taken, so rejected ones are passed over and an earlier
      // agreed one can still represent the lead.
      const transfer = lead.transfers.findLast(one => one.state !== 'rejected' && isListed(one))
      return transfer ? [{ lead, transfer }] : []
    })
    .sort((a, b) => b.transfer.at - a.transfer.at)
    .map(({ lead, transfer }) => referralOf(lead, transfer))
  // The tab depends on fields of the finished row, so filtering by status has to follow the
  // mapping, and paging comes last.
  return pageOf(
    rows.filter(row => status === referralStatus.all || tabOf(row) === status),
    page,
  )
}

serve(myRetransferList, storeStaff, (query, { member }) =>
  referrals(query, one => one.memberId === member.id),
)
// Waiting transfers are left out here, and `referrals` drops the rejected ones, so managers see
// those that were agreed.
serve(retransferList, storeManagers, (query, call) =>
  referrals(query, one => one.from === storeOf(call).id && one.state !== 'waiting'),
)
