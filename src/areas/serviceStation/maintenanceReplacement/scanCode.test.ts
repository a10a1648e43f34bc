import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { Addantifake, searchantiFakeQuery } from '@/api/serviceStation/antiFake'
import { saveDeliverList } from '@/api/serviceStation/partStation'
import { mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { traceCode } from '@server/serviceStation/antiFake'
import { shopOrders } from '@server/serviceStation/partStation'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { materials } from '@server/serviceStation/catalogue'
import { holdUp, intercept, loseAnswer, signInAs } from '@server/testing'
import scanCode from './scanCode.vue'

test('the next part waits until the one before is recorded', async () => {
  await signInAs(cast.engineer)
  const answer = holdUp(/antifake$/i)
  const page = await mountPage(scanCode, { id: String(demoOrderId('completed')) })
  const code = page.get<HTMLInputElement>('input')
  await code.setValue('TKV100207-0501')
  await page.tap('确定')
  expect(page.text()).toContain('加载中')
  answer()
  await expect.poll(() => code.element.value).toBe('')
  expect(page.text()).not.toContain('加载中')
})

test("scanned parts that are on their way don't look like none, and a page that fails leaves the one before", async () => {
  await signInAs(cast.engineer)
  let answer!: () => void
  const late = new Promise<void>(resolve => (answer = resolve))
  const rows = range(1, 12).map(id => ({ id, materialNo: `KV-${id}` }))
  let failures = 0
  intercept(async (url, call) => {
    if (!url.includes('searchantiFakeQuery')) return
    await late
    const { pageNum } = JSON.parse(String(call.body))
    if (pageNum === 2 && !failures++) return new Response('{}', { status: 500 })
    return Response.json({ list: rows.slice(10 * pageNum - 10, 10 * pageNum), total: rows.length })
  })
  const page = await mountPage(scanCode, { id: String(demoOrderId('completed')) })
  expect(page.text()).not.toContain('暂无')
  answer()
  await page.shows('1 / 2')
  await page.tap('后一页')
  expect(page.text()).toContain('1 / 2')
  await page.tap('后一页')
  await page.shows(/KV-11.*2 \/ 2/)
})

test('a piece whose answer got lost stays scanned when one too many is refused', async () => {
  await signInAs(cast.stationManager)
  const part = materials.get(1)!
  const order = shopOrders.find(one => one.supplierId === orgs.dealer.id && !one.deliveries.length)!
  shopOrders.update(order.id, { lines: [{ materialId: part.id, quantity: 1 }] })
  const busiDeliverId = await saveDeliverList({
    deliverType: 0,
    operateType: 'ADD',
    busiOrderId: order.id,
    itemReqList: [{ materialId: part.id, materialNo: part.materialNo, origianlQuantity: 1 }],
  })
  const page = await mountPage(scanCode, { type: 'deliver', busiDeliverId: String(busiDeliverId) })
  const [first, second] = [1, 2].map(serial => traceCode(part, serial))
  loseAnswer(new RegExp(Addantifake.path))
  for (const [code, told] of [
    [first, '操作失败：没有收到答复'],
    [second, '扫码数量不能超过发货数量'],
  ]) {
    await page.get('input').setValue(code)
    await page.tap('确定')
    await page.shows(told)
  }
  const { list } = await searchantiFakeQuery({ busiDeliverId, workOrderId: null, pageNum: 1, pageSize: 9 })
  expect(list.map(one => one.sourceCode)).toEqual([first])
})
