/*
 * Checks that a company chosen in the referral form survives a failed check and can be submitted
 * after a retry.
 */
import { expect, test } from 'vitest'
import ComboxSearch from '@/kit/presets/pickers/comboxSearch.vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { companyNamed } from '@server/marketing/companies'
import { intercept } from '@server/testing'
import eleIndex from './eleIndex.vue'

test('a company whose check gets lost stays in its box, and is taken after another try', async () => {
  // The interceptor reads this flag at each request, so clearing it later brings the check back
  // without a new interceptor.
  let isDown = true
  intercept(url => (isDown && url.includes('exist-check') ? Promise.reject(new TypeError()) : undefined))
  const page = await mountPage(eleIndex)
  const box = page.getComponent(ComboxSearch).props('query')
  const said = () => expect.poll(() => shownToast.value?.message)
  const { name, eid, regNo } = companyNamed('恒远物流有限公司')!

  // Fills the box as a choice from the search would, with the name and both numbers together.
  Object.assign(box, { invoiceName: name, eid, regNo })
  await said().toBe('查询不到企业名称')
  expect(box.invoiceName).toBe(name)
  await page.tap('确认提交')
  await said().toBe('部分内容未能加载')
  isDown = false
  await page.tap('重试')
  await expect.poll(() => page.text()).not.toContain('重试')
  await page.tap('确认提交')
  // The complaint has moved on to the contact's name, so the company itself is accepted now.
  await said().toBe('请输入联系人姓名')
})
