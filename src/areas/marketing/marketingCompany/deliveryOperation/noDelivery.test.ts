/*
 * Mounts the form for keeping a truck back, over the test server, and checks what it shows when
 * the truck's state on the server doesn't fit it. In one test a second user dispatches the truck
 * while a reason is being typed; in the other the server refuses the lookup, having no dispatch
 * record.
 */
import { expect, test } from 'vitest'
import { confirmCarShipOut } from '@/api/marketing/outScanCode'
import { pressBack } from '@/runtime/stack'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { saleOrders } from '@server/marketing/contracts/orders'
import { allAnswered, intercept, person, signInAs } from '@server/testing'
import NoDelivery from './noDelivery.vue'

test('a truck that leaves while somebody types why it is to stay can no longer be held back', async () => {
  // A produced truck that still waits for dispatch, so that the dispatch further down can go
  // through.
  const vin = saleOrders.find(one => one.status === '待发货' && Boolean(one.producedAt))!.vin!
  await signInAs(cast.factoryClerk)
  const page = await mountPage(NoDelivery, { vin })
  await page.get('textarea').setValue('尾款未到')
  const out = { exactQuery: 1, truckDispatchType: 1, imgList: [] }
  await person(cast.headquarters)(confirmCarShipOut, { vin, ...out })
  await page.tap('确定')
  await page.shows('该车辆已发车')
  await page.shows('已提交或已结束，不能再修改')
  // False means that no question holds up the way back, though the typed reason was never sent.
  expect(pressBack(), 'asks about what can no longer be saved').toBe(false)
})

test('nothing is missing for a truck of which the server has no dispatch yet', async () => {
  await signInAs(cast.factoryClerk)
  const refusal = { message: '暂无发车记录' }
  intercept(url => (url.includes('query-detail') ? Response.json(refusal, { status: 400 }) : undefined))
  const page = await mountPage(NoDelivery, { vin: 'LKV00000000000001' })
  await allAnswered()
  expect(page.text()).not.toContain('未能加载')
})
