import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { createPage, stackPages } from '@/runtime/stack'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import index from './index.vue'

test('the list is loaded again after a sale, also when a call came as its page opened', async () => {
  await signInAs(cast.stationManager)
  let loads = 0
  intercept(url => void (loads += Number(url.includes('getIntentionList'))))
  const page = await mountPage(index)
  await expect.poll(() => page.text()).toContain('转销售单')
  await page.tap('转销售单')
  await switchApps()
  stackPages.push(createPage(1, { ...page.page.route, meta: { view: () => null } }))
  await flushPromises()
  const before = loads
  stackPages.pop()
  await expect.poll(() => loads).toBe(before + 1)
})
