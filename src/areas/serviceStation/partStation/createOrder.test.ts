/*
 * Checks that the delivery form drops a line which was delivered by someone else after the form
 * had loaded it.
 */
import { expect, test } from 'vitest'
import { getPickItemList, materialShopOrderList, saveDeliverList } from '@/api/serviceStation/partStation'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import createOrder from './createOrder.vue'
import { partOrderDetail } from './order'

test('what a colleague has picked meanwhile is no longer offered after the refusal', async () => {
  await signInAs(cast.stationManager)
  const first = { pageNum: 1, pageSize: 1 }
  const waiting = { statusList: ['140'], subBusiTypeList: [], orderNo: '', outInFlag: '1' }
  const [order] = (await materialShopOrderList({ ...waiting, ...first })).list
  // Has to come before mounting, since the page takes its order from this hand-over.
  partOrderDetail.set(order)
  const page = await mountPage(createOrder)
  const [line] = (await getPickItemList({ orderId: order.id, materialNo: '', ...first })).list
  // Saved past the open page, so that the page still offers the line and its own attempt to save
  // it is refused.
  await saveDeliverList({ deliverType: 0, busiOrderId: order.id, operateType: 'ADD', itemReqList: [line] })
  await page.get(`[aria-label=第1行]`).trigger('click')
  expect(page.text()).toContain(line.materialNo)
  await page.tap('保存')
  await expect.poll(() => page.text()).not.toContain(line.materialNo)
})
