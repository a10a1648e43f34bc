import { expect, test, vi } from 'vitest'
import { shownModals } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { signInAs } from '@server/testing'
import Evaluate from './evaluate.vue'

test('two taps ask once whether a bad rating is meant', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(Evaluate, { id: String(demoOrderId('maintenance')) })
  await vi.waitFor(() => expect(page.text()).toContain('不满意'))
  await page
    .findAll('[role=radio]')
    .find(one => one.text() === '不满意')!
    .trigger('click')
  await page.tap('提交')
  await page.tap('提交')
  expect(shownModals).toHaveLength(1)
})
