/*
 * Lists, counts and closes the hotline orders of store staff. An order has no record of its own:
 * it is a lead of the hotline channel, open until its `chatRecord` is set. List and counts start
 * from `ownLeads`, so they agree on which orders exist.
 */
import { storeStaff } from '@/api/audience'
import * as api from '@/api/digitalMarketing/hotline'
import { hotlineChannel } from '@/api/digitalMarketing/options'
import { now, timeText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import type { Lead } from './lead'
import { calledLead, leads, ownLeads } from './records'
import { foundLeads, hotlineStatus, todoOf } from './views'

const hotlineOrders = (call: Call) => ownLeads(call).all(lead => lead.channel === hotlineChannel)
const isOpen = (lead: Stored<Lead>) => !lead.chatRecord

serve(api.fourClueList, storeStaff, ({ type, ...page }, call) => ({
  ...pageOf(
    foundLeads(hotlineOrders(call).filter(lead => type === api.hotlineLists.all || isOpen(lead))),
    page,
    lead => ({
      ...todoOf(lead),
      clueCreateTime: timeText(lead.created),
      crm400Status: hotlineStatus(lead),
    }),
  ),
  pageSize: page.pageSize,
}))
serve(api.fourClueStatistics, storeStaff, (_, call) => {
  const all = hotlineOrders(call)
  return { waitHandle: all.filter(isOpen).length, allCount: all.length }
})
serve(api.closeOrder, storeStaff, ({ id, chatRecord }, call) => {
  // `calledLead` also finds a lead that has just passed to a colleague, so whoever made the call
  // can still record its result.
  const lead = calledLead(id, call)
  refuseUnless(lead.channel === hotlineChannel && isOpen(lead), '没有可关闭的工单')
  const text = chatRecord.trim()
  // Blank text must stop here: `isOpen` tests for a truthy `chatRecord`, so an empty one would
  // leave the order open.
  refuseUnless(text, '请输入沟通记录')
  leads.update(lead.id, { chatRecord: text, notes: [...lead.notes, { at: now(), text }] })
})
