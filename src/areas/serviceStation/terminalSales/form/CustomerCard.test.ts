import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, reactive } from 'vue'
import PavikNav from '@/kit/page/pavik-nav.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import CustomerCard from './CustomerCard.vue'
import { rateOf } from './draft'
import { newDraft } from './opening'

test('a discount that fails to load is told until it has come', async () => {
  await signInAs(cast.stationManager)
  let isDown = true
  intercept(url => {
    if (/CustomerCodeByUserInfo/.test(url)) return isDown ? Response.error() : Response.json('CRM1')
    if (/getRigthsDetail/.test(url)) return Response.json({ discount: 0.9 })
  })
  const draft = reactive(newDraft())
  Object.assign(draft.params.crmInfo, { orgType: 'ENTERPRISE', businessLicenseNo: '91330106MA27X00001' })
  const page = await mountPage({ render: () => [h(PavikNav), h(CustomerCard, { draft })] })
  await flushPromises()
  expect(page.text()).toContain('部分内容未能加载')
  isDown = false
  await page.tap('重试')
  await flushPromises()
  expect(draft.discount).toMatchObject(rateOf(0.9))
  expect(page.text()).not.toContain('部分内容未能加载')
})
