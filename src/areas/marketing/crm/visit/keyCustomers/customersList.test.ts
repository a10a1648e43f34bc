import { expect, test } from 'vitest'
import { getRecommendCustomerList } from '@/api/marketing/keyCustomers'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { http, intercept, signInAs } from '@server/testing'
import customersList from './customersList.vue'

test('submitters who come late stand in the sheet that is open', async () => {
  await signInAs(cast.provinceManager)
  let answer = () => {}
  intercept((url, call) => {
    if (url.includes(getRecommendCustomerList.path))
      return new Promise(resolve => (answer = () => resolve(http(url, call))))
  })
  const page = await mountPage(customersList)
  await page.tap('计划提报人')
  answer()
  await expect.poll(() => page.get('[role=dialog]').text()).toContain('大客户经理李娜(2家)')
})
