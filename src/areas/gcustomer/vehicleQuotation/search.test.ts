import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import DateRange from '@/kit/form/DateRange.vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { signInAs } from '@server/testing'
import list from './list.vue'
import search from './search.vue'

test('a port says which choice it waits for', async () => {
  await signInAs(internationalCast.representative)
  const page = await mountPage(search)
  await flushPromises()
  const row = page.findAll('[role=button]').find(one => one.text().startsWith('出发港口'))!
  await row.trigger('click')
  expect(shownToast.value?.message).toBe('请先选择销售地区')
})

test('the filter of the records opens as it is in force', async () => {
  await signInAs(internationalCast.representative)
  const page = await mountPage(list)
  const open = async () => {
    await page.get('[aria-label=筛选]').trigger('click')
    return page.getComponent(DateRange)
  }
  ;(await open()).vm.$emit('update:start', '2026-12-01')
  await page.get('[aria-label=关闭]').trigger('click')
  expect((await open()).props('start')).toBe('')
})
