import { myOrderList } from '@/api/svcdesk/workOrders'
import type { Ask } from '@e2e/support'

export const firstPage = { pageNum: 1, pageSize: 50 }

/** The caller's own work order with this in its text. */
export const orderAbout = async (ask: Ask, text: string) =>
  (await ask(myOrderList, { status: 0, ...firstPage })).list.find(one => one.content.includes(text))!
