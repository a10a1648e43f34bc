import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { signInAs } from '@server/testing'
import search from './search.vue'

test('a port says which choice it waits for', async () => {
  await signInAs(internationalCast.representative)
  const page = await mountPage(search)
  await flushPromises()
  const row = page.findAll('[role=button]').find(one => one.text().startsWith('出发港口'))!
  await row.trigger('click')
  expect(shownToast.value?.message).toBe('请先选择销售地区')
})
