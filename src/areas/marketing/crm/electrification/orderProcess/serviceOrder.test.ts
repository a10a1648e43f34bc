import { expect, test } from 'vitest'
import { mountPage, startAnew } from '@/testing/page'
import { cast } from '@server/core/cast'
import { workOrders } from '@server/svcdesk/workOrders'
import { allAnswered, loseAnswer, signInAs } from '@server/testing'
import ServiceOrder from './serviceOrder.vue'

test.each([
  ['沪a·12345d', '沪', 'A12345D'],
  ['a12345d9', '浙', 'A12345D'],
])('of %s, the plate has the province %s and the number %s', async (typed, province, number) => {
  await signInAs(cast.salesperson)
  const page = await mountPage(ServiceOrder)
  const box = page.get<HTMLInputElement>('[placeholder=请输入完整车牌号]')
  await box.setValue(typed)
  expect([page.row('车牌号码').get('button').text(), box.element.value]).toEqual([province, number])
})

test('an appointment whose answer got lost stays when the app is started anew, and the next truck entered over it', async () => {
  const { id: reporterId } = await signInAs(cast.salesperson)
  const before = workOrders.where('reporterId', reporterId).length
  const trucks = ['LKV00000000000001', 'LKV00000000000002']
  loseAnswer(/ppointment/)
  for (const vin of trucks) {
    const page = await mountPage(ServiceOrder)
    const fill = (label: string, text: string) => page.row(label).get('input').setValue(text)
    await fill('车架号', vin)
    await fill('预约人', '高师傅')
    await fill('联系电话', '13705710123')
    await page.tap('提交')
    await allAnswered()
    await startAnew()
  }
  const added = workOrders.where('reporterId', reporterId).slice(before)
  expect(added.map(one => one.content)).toEqual(trucks.map(vin => expect.stringContaining(vin)))
})
