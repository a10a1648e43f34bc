/*
 * Keeps the orders that can be tied to a lead, and answers the calls that list and bind them. The
 * tie is stored only on the lead, in its `orderIds`; an order itself knows no more than its
 * buyer's phone, so its holder is found by searching the leads. Binding goes through `withOrders`,
 * which checks all the ids before anything is saved.
 */
import { union } from 'es-toolkit'
import { storeStaff } from '@/api/audience'
import * as api from '@/api/digitalMarketing/leads'
import { asCode } from '@/utils/asCode'
import { mobileIn } from '@/utils/phoneNumbers'
import { inDays } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { modelNames } from './config'
import { demoLeads } from './demoLeads'
import type { Lead } from './lead'
import { calledLead, leads, reachableLeads } from './records'

const { stages } = api

type Order = Omit<api.LeadOrder, 'orderId'> & { status: string; count: number }

/** Demo orders: one for each lead from the closing step on, and another for those that are won. */
const orders = collection<Order>('leadOrders', () =>
  demoLeads().flatMap(({ name, phone, stage, intention }, index) => {
    // `failed` ranks above `closing`, so it needs a check of its own.
    if (stage < stages.closing || stage === stages.failed) return []
    const order = (id: number, daysAgo: number, status: string) => ({
      id,
      orderNo: `DD${260_000 + id}`,
      goodsName: modelNames[api.valuesOf(intention.intentionCarType)[0]],
      customerName: name,
      phone,
      commitTime: `${inDays(-daysAgo)} 10:24:00`,
      status,
      count: intention.intentionCarNum ?? 1,
    })
    // The won lead at index 4 gets the orders 5 and 505, numbered DD260005 and DD260505. The
    // offset of 500 keeps the second ids clear of the first ones as long as there are at most 500
    // demo leads.
    return stage === stages.won
      ? [order(index + 1, 3, '40'), order(index + 501, 1, '10')]
      : [order(index + 1, 1, '10')]
  }),
)

/**
 * Relies on each stored id having an order, which holds for ids that came through `withOrders`.
 */
export const ordersOf = (lead: Lead) => lead.orderIds.map(id => orders.get(id)!)
/** All orders of a lead's buyer, also those that belong to no lead, the latest first. */
export const buyersOrders = (lead: Lead) => orders.all(order => order.phone === lead.phone).toReversed()
/**
 * Searches all leads, not just those that the caller may see, so an order held in another store
 * counts as taken too.
 */
const holderOf = ({ id }: Stored<Order>) => leads.find(lead => lead.orderIds.includes(id))

/** A lead's orders with these added. An order can only belong to one lead. */
export function withOrders(lead: Stored<Lead>, ids: string[]) {
  // A free order has no holder and passes as this lead's own. Binding an order again to the same
  // lead passes as well, and `union` keeps it once.
  const added = ids.map(id => {
    const order = orders.get(id)
    refuseUnless(order, '订单不存在')
    refuseUnless((holderOf(order) ?? lead).id === lead.id, `订单${order.orderNo}已绑定其他线索`)
    return order.id
  })
  return union(added, lead.orderIds)
}

const orderRow = ({ id, status: _status, count: _count, ...order }: Stored<Order>) => ({
  ...order,
  orderId: String(id),
})

for (const [operation, ordersFor] of [
  [api.getOrderList, ordersOf],
  [api.queryBindOrderPhone, ordersOf],
  [api.queryOrderHis, buyersOrders],
] as const) {
  serve(operation, storeStaff, (query, call) =>
    pageOf(ordersFor(reachableLeads(call).need(query.clueId)), query, orderRow),
  )
}

// An order number that has only digits comes as `phone`.
serve(api.getUnbindOrderList, storeStaff, ({ clueId, phone, orderNo, ...page }, call) => {
  // Called for its check alone. It also lets a former owner through, whom `reachableLeads` would
  // turn away.
  calledLead(clueId, call)
  const typed = phone || orderNo || ''
  // A mobile number found in the text wins; otherwise the text is compared as a code.
  const wanted = mobileIn(typed) || asCode(typed)
  const free = orders.all(order => [order.phone, order.orderNo].includes(wanted) && !holderOf(order))
  return pageOf(free, page, orderRow).list
})

// The update comes last, so one bad id leaves the lead's orders as they were.
serve(api.postbindOrderList, storeStaff, ({ clueId, ids }, call) => {
  const lead = reachableLeads(call).need(clueId)
  refuseUnless(lead.stage === stages.won, '线索成单后才能追加订单')
  refuseUnless(ids.length, '请至少选择一个订单号')
  leads.update(lead.id, { orderIds: withOrders(lead, ids) })
  return { message: '绑定成功' }
})
