/*
 * Brings leads into the stores and hands them to consultants. A new entry is first checked, then
 * goes to the regional pool, back to an earlier lead or into a new one, and last gets an owner if
 * there is one to give. The two handlers at the end change owners: managers give out leads that
 * nobody is working on, and staff pass on leads in work. Both go through `assign`.
 */
import { uniq } from 'es-toolkit'
import { storeManagers, storeStaff } from '@/api/audience'
import * as api from '@/api/digitalMarketing/leads'
import { channelKinds } from '@/api/digitalMarketing/options'
import { isBareMobile } from '@/utils/phoneNumbers'
import { now } from '@server/core/clock'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve } from '@server/core/serve'
import { addRegionalLead } from '@server/marketing/leads/leads'
import { channels } from './config'
import { isFrozen, stateOf, type Transfer } from './lead'
import { addLead, assign, hasLead, leadInWork, leads, reachableLeads, takeUpAgain } from './records'
import { placeOfCity, storeOf, storeServing } from './stores'
import { textsOf } from './views'

const { stages } = api

serve(api.getAddClueInit, storeStaff, (_, call) => ({ deliveryCenterId: storeOf(call).id }))
serve(api.validateClue, storeStaff, ({ phone }) => ({ success: isBareMobile(phone) && !hasLead(phone) }))

/**
 * Adds a lead. If its city belongs to the consultant's own store, he keeps it. Otherwise it waits at the city's store,
 * or in the region's pool if there is none. A lead that was closed before is opened again for its former owner, unless
 * a manager chooses somebody.
 */
serve(api.postAddClueInit, storeStaff, (sent, call) => {
  const { name, phone, channelParent, channelChild } = sent
  const place = placeOfCity(sent.registrationCity)
  const source = channels[channelKinds.entered].find(one => one.id === channelParent)
  refuseUnless(source, '请选择客户来源')
  refuseUnless(!channelChild || source.children?.some(one => one.id === channelChild), '请选择子客户来源')
  const own = storeOf(call)
  const store = storeServing(place.registrationCity)
  const isManager = isIn(storeManagers, call)
  // A manager names the owner or leaves him open. A consultant becomes the owner himself if the
  // city's store is his own, and otherwise this is false.
  const ownerId = isManager ? sent.salesmanId : store === own && call.member.id
  // Concerns managers, since a consultant's `ownerId` is set just when the stores match.
  refuseUnless(!ownerId || store === own, '线索只能分配给所在门店的人员')
  refuseWrong(api.clueChecks(sent))
  // Without a store there is nobody to assign, so the entry ends in the region's pool and no lead
  // is made here.
  if (!store) {
    addRegionalLead({
      name: name.trim(),
      phone,
      regionCode: place.registrationCity,
      channelName: source.channelName,
      reporterId: call.member.id,
    })
    return
  }
  const lead =
    takeUpAgain(phone, `由${call.member.name}再次录入`, { name: name.trim(), place }) ??
    addLead({ name, phone, place, channel: source.id, subChannel: channelChild, storeId: store.id })
  if (store !== own) {
    // The city stays the same, so `before` and `after` are equal. The entry records which store
    // the lead came from and who entered it.
    const entry: Transfer = {
      memberId: call.member.id,
      from: own.id,
      to: store.id,
      before: place,
      after: place,
      state: 'entered',
      at: now(),
    }
    leads.update(lead.id, { transfers: [...lead.transfers, entry] })
  }
  const isChosen = isManager && ownerId
  // A consultant who enters the phone of a colleague's closed lead does not take it over: the lead
  // has an owner, no manager chose another, and the answer names that owner.
  if (!isChosen && lead.ownerId) return { salesName: textsOf(lead).salesName }
  if (ownerId) assign(lead, ownerId)
})

serve(api.batchAllocation, storeManagers, ({ ids, salesmanId }, call) => {
  refuseUnless(ids.length, '请选择线索')
  for (const id of uniq(ids)) {
    const lead = reachableLeads(call).need(id)
    refuseUnless(['wait', 'overdue', 'failed'].includes(stateOf(lead)), `线索“${lead.name}”已分配`)
    refuseUnless(!isFrozen(lead, call.member.id), `线索“${lead.name}”冻结中，不能分配`)
    assign(lead, salesmanId)
  }
})

serve(api.postAssignClue, storeStaff, ({ ids, salesmanId }, call) => {
  refuseUnless(ids.length, '请选择线索')
  // Without `uniq`, an id sent twice would be refused in its second round, because the lead then
  // belongs to this person already.
  for (const id of uniq(ids)) {
    const lead = leadInWork(id, call)
    refuseUnless(lead.stage !== stages.won, '已成单的线索不能转交')
    refuseUnless(lead.ownerId !== salesmanId, '线索已由该人员跟进')
    assign(lead, salesmanId)
  }
  return { message: '转交成功' }
})
