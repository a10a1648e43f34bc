/*
 * Tests the handling of a battery fault case: what was typed must survive when the case is taken
 * away or closed by someone else, a submission carries its handler's name, and an open case starts
 * with its usual result. Each test signs in as the province manager and opens one case by its id.
 */
import { expect, test } from 'vitest'
import { handlePreOrder } from '@/api/marketing/electrification'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { preOrders } from '@server/marketing/fleets/cases'
import { salesUnits } from '@server/marketing/salesOrganisation'
import { intercept, person, signInAs } from '@server/testing'
import OrderProcess from './index.vue'

/** The managers of the two regions, who have changed places. */
const managerOf: Record<string, number> = {
  浙江省区: cast.jiangsuManager.memberId,
  江苏省区: cast.provinceManager.memberId,
}

test.each([
  [
    'another manager’s by now',
    '已转给他人或已删除',
    () => {
      // Each region gets the other one's manager, so the signed-in user loses the case that is
      // open on the page.
      for (const { id, name } of salesUnits.where('parentId', 301))
        salesUnits.update(id, { managerIds: [managerOf[name]] })
    },
  ],
  [
    'handled by another manager',
    '未提交的备注',
    (id: string) => person(cast.branchHead)(handlePreOrder, { id, handleResult: '故障不属实', remark: '' }),
  ],
])('a remark that was being typed stays to be read when the case is %s', async (_, told, end) => {
  await signInAs(cast.provinceManager)
  const id = String(preOrders.all()[0].id)
  const page = await mountPage(OrderProcess, { id })
  await expect.poll(() => page.find('textarea').exists()).toBe(true)
  await page.get('textarea').setValue('已联系车队停车检查')
  // Runs after the remark was typed, so the page has shown an open case before it meets the
  // change.
  await switchApps(() => end(id))
  await page.shows(told)
  expect(page.find('.action-bar button').exists()).toBe(false)
  expect(page.text()).not.toContain('已提交或已结束')
  // The value of a text field isn't part of the page's text. Both are joined, as the remark may
  // stay in its field or be shown as plain text.
  const fields = page.findAll('textarea').map(one => one.element.value)
  expect([page.text(), ...fields].join()).toContain('已联系车队停车检查')
})

test('a case goes out with the name of who has handled it', async () => {
  await signInAs(cast.provinceManager)
  const { userId, name, phone } = person(cast.provinceManager).session.additional_user
  const sent: unknown[] = []
  // `void` drops the number that `push` returns, so that it can't be taken for an answer to the
  // request.
  intercept((url, { body }) => void (url.includes('preOrderHandle') && sent.push(JSON.parse(String(body)))))
  const page = await mountPage(OrderProcess, { id: String(preOrders.all()[0].id) })
  await page.tap('提交')
  await page.shows('提交成功')
  expect(sent).toMatchObject([{ handleUserId: userId, handleUserName: name, handleUserPhone: phone }])
})

test('an open case has its usual result chosen, also beside an empty record of its handling', async () => {
  await signInAs(cast.provinceManager)
  // An empty object is truthy, so the mere presence of `handleDetail` doesn't prove that the case
  // was handled.
  intercept(url =>
    url.includes('preOrderDetail')
      ? Response.json({ orderDetail: { fault_type: 'SOC过低', orderStatus: '待处理' }, handleDetail: {} })
      : undefined,
  )
  const page = await mountPage(OrderProcess, { id: '1' })
  await page.shows('SOC过低')
  expect(page.get('[role=radio][aria-checked=true]').text()).toBe('故障属实，已通知车队')
})
