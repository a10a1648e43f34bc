import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h } from 'vue'
import { blankCustomer } from '@/api/serviceStation/customer'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import CustomerRows from './CustomerRows.vue'

test('a search for companies that fails doesn’t say that there is none', async () => {
  await signInAs(cast.serviceAdvisor)
  let isDown = true
  intercept(url => (isDown && /company/i.test(url) ? new Response('', { status: 502 }) : undefined))
  const page = await mountPage({ render: () => h(CustomerRows, { modelValue: blankCustomer('ENTERPRISE') }) })
  await page.get('[role=button]').trigger('click')
  await flushPromises()
  expect(page.text()).not.toContain('没有找到该公司')
  isDown = false
  await page.tap('重试')
  expect(page.findAll('[role=option]').length).toBeGreaterThan(1)
})
