import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import StateFacts from './StateFacts.vue'

test('an order that nobody has approved yet shows', async () => {
  const facts = { 状态: { text: '待审批' }, 审批人: undefined, 单号: { code: 'PC001' } }
  const page = await mountPage(() => h(StateFacts, { facts }))
  expect(page.text()).toMatch(/待审批.*审批人—.*PC001/s)
})
