/*
 * Handles scrap orders from the draft to the end of their review. Submitting starts a request at
 * headquarters, and its outcome comes back through the review handlers, which set the status of
 * the order and retire the tool if it passed. Scrapping and compensation exclude each other: a
 * passed scrap order ends the compensations of its tool, and endScrap lets another way of settling
 * a tool stop its scrap order. The keeper's own moves go through the step table, which refuses
 * them from a wrong status.
 */
import dayjs from 'dayjs'
import { maker } from '@/api/audience'
import * as api from '@/api/toolManagement/orders'
import { toolKeepers, toolUsers, type ListQuery } from '@/api/toolManagement/service'
import { approvalKind, endRequest } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { requireFile } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { nameOf } from '@server/core/people'
import { steps } from '@server/core/records'
import { refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { requestFor, reviews, type Scrap } from './kinds'
import {
  compensations,
  freeTool,
  listed,
  changeTool,
  visibleRecords,
  scrapInReview,
  scraps,
  toolNamed,
  tools,
} from './records'

const seen = visibleRecords(scraps, '报废单')

/**
 * Each entry lists the statuses it may start from, the one it leads to and the refusal otherwise.
 * IN_REVIEW is missing from both starting lists, so only the end of the request takes an order out
 * of review.
 */
const step = steps(scraps, 'status', {
  submit: [['CREATED', 'REJECTED'], 'IN_REVIEW', '当前状态的报废单不能提交'],
  // An abandoned order can be abandoned again, as by a form that has got no answer and is sent once more.
  abandon: [['CREATED', 'REJECTED', 'ABANDONED'], 'ABANDONED', '当前状态的报废单不能废弃'],
})

/**
 * The raw ids are taken out, and names, price and tool data are looked up instead. Months of use
 * count from the first day of the month in which the tool was taken in: from 2030-01-20 to an
 * order of 2030-03-05 makes 2.
 */
function answerOf({ keeperId, toolId, photos, approvalId, ...order }: Stored<Scrap>): api.ScrapOrder {
  const tool = toolNamed(toolId)
  return {
    ...order,
    ...tool,
    quantity: 1,
    totalAmount: tool.unitPrice,
    usedMonths: dayjs(order.createTime).diff(dayjs(tools.get(toolId)!.createTime).startOf('month'), 'month'),
    applicant: nameOf(keeperId),
    responsiblePerson: nameOf(keeperId),
    attachments: photos.length ? [{ attachUrlList: photos }] : undefined,
    wfxOrderNo: approvalId ? `WFX${String(approvalId).padStart(8, '0')}` : undefined,
    auditFlowId: approvalId,
  }
}

/** Ends the review of an order, after which its tool is scrapped or stays as it is. */
function endReview(id: number, status: Scrap['status'], action: string) {
  const { toolId, orderNo } = scraps.update(id, { status })
  // Only WRITTEN_OFF touches the tool, and retireTime is set together with the status. After a
  // refusal or withdrawal the tool just gets an entry in its history.
  changeTool(
    toolId,
    undefined,
    action,
    orderNo,
    status === 'WRITTEN_OFF' ? { status: 'SCRAPPED', retireTime: nowText() } : {},
  )
}

/** Writes a tool off, which ends its compensation. */
function writeOff(id: number) {
  // The review ends first, so the history shows the finished scrapping before the compensation
  // that it stops.
  endReview(id, 'WRITTEN_OFF', '完成报废')
  const { toolId, orderNo } = scraps.get(id)!
  for (const compensation of compensations.where('toolId', toolId)) {
    compensations.update(compensation.id, { status: 'ENDED' })
    changeTool(toolId, undefined, `工具已报废（${orderNo}），赔偿终止`, compensation.orderNo)
  }
}

/**
 * The request carries only the id of the order. A rejected order and a withdrawn one end in
 * different statuses, but submit accepts both, so either can be sent again.
 */
const review = approvalKind<{ id: number }>(reviews.scrap, {
  passed: ({ data }) => writeOff(data.id),
  rejected: ({ data }) => endReview(data.id, 'REJECTED', '报废被驳回'),
  withdrawn: ({ data }) => endReview(data.id, 'CREATED', '报废已撤回'),
})

/** Ends the scrap order in review of a tool that was settled in another way. */
export function endScrap(toolId: number, reason: string) {
  const order = scrapInReview(toolId)
  if (!order) return
  // The request has to end first, because abandoning isn't allowed from IN_REVIEW. The reason ends
  // up in the log of the approval.
  endRequest(order.approvalId, reason)
  step.abandon(order)
}

/** Lists the caller's own orders. Approvers find others by the whole number. */
function list(query: ListQuery, call: Call) {
  // Only the exact number opens orders that the caller may merely read, such as an approver. A
  // part of a number finds nothing here, and the search stays within his own.
  const named = seen.readableBy(call).all(one => one.orderNo === query.keyword)
  return listed(named.length ? named : seen(call).all(), query, answerOf, row => [row.orderNo, row.toolName])
}

serve(api.getScrapOrdersMe, toolKeepers, list)
serve(api.getScrapOrdersFactory, maker, list)

serve(api.createScrapOrder, toolKeepers, (form, call) => {
  refuseWrong(api.scrapDraftChecks(form))
  // The tool must be free already for a draft, but a draft doesn't reserve it, so several can
  // exist for one tool.
  return scraps.insert({
    toolId: freeTool(form.instanceNo.trim(), call).id,
    orderNo: orderNumber('BF'),
    keeperId: call.member.id,
    stationId: call.org.id,
    createTime: nowText(),
    status: 'CREATED',
    scrapType: form.scrapType!,
    scrapReason: form.scrapReason,
    photos: (form.attachments ?? []).flatMap(one => one.attachUrlList.map(requireFile)),
  }).id
})

serve(api.submitScrapOrder, toolKeepers, ({ id }, call) => {
  const order = seen(call).need(id)
  const form = answerOf(order)
  // The stored draft is checked by the stricter rules of a submission, not a form sent along with
  // the call.
  refuseWrong(api.scrapChecks(form))
  // The tool is looked up again since it may have been handed over or put in review after the
  // draft was made. The log entry leaves its status alone.
  changeTool(freeTool(form.instanceNo, call).id, order.keeperId, '申请报废', order.orderNo)
  // The order keeps the id of the new request, which replaces that of an earlier, refused one.
  step.submit(order, { approvalId: review.start(requestFor(reviews.scrap, order)).id })
})

serve(api.abandonScrapOrder, toolUsers, ({ id }, call) => void step.abandon(seen(call).need(id)))
