import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import LeadList from './list.vue'
import SelectList from './selectList.vue'

test.each([LeadList, SelectList])(
  'each lead of a list takes the focus, for those who use keys',
  async view => {
    await signInAs(cast.salesperson)
    const page = await mountPage(view)
    await expect.poll(() => page.findAll('article').length).toBeGreaterThan(0)
    expect(page.findAll('article').map(one => one.attributes('tabindex'))).not.toContain(undefined)
  },
)

test('a lead is chosen by a tap on its card or on its tick', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(SelectList)
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(1)
  const ticks = () => page.findAll('[role=checkbox]').map(one => one.attributes('aria-checked'))
  await page.findAll('article')[1].trigger('click')
  expect(ticks().indexOf('true')).toBe(1)
  await page.findAll('[role=checkbox]')[0].trigger('click')
  expect(ticks().indexOf('true')).toBe(0)
})
