import { expect, test } from 'vitest'
import { handlePreOrder } from '@/api/marketing/electrification'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { preOrders } from '@server/marketing/fleets/cases'
import { person, signInAs } from '@server/testing'
import OrderProcess from './index.vue'

test('what was written about a fault can still be read when a colleague has handled it meanwhile', async () => {
  await signInAs(cast.provinceManager)
  const { id } = preOrders.find(one => !one.handleDetail)!
  const page = await mountPage(OrderProcess, { id: String(id) })
  await expect.poll(() => page.text()).toContain('提交')
  await page.get('textarea').setValue('已电话确认，车辆停在良渚服务区')
  await person(cast.branchHead)(handlePreOrder, {
    id: String(id),
    handleResult: '故障不属实',
    remark: '误报',
  })
  await page.tap('提交')
  await expect.poll(() => page.text()).toContain(cast.branchHead.name)
  expect(page.get('[role=radio][aria-checked=true]').text()).toBe('故障不属实')
  expect(page.text()).toMatch(/备注\s*误报\s*未提交的备注\s*已电话确认，车辆停在良渚服务区/)
})
