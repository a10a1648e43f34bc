/*
 * Checks the list of leads and the list for choosing one: focus by keys, choosing by card or tick,
 * and a choice that outlasts a search. The tests wait for loaded cards before they touch them, and
 * a confirmed choice is read from xiansuoData.
 */
import { expect, test } from 'vitest'
import { xiansuoData } from '@/areas/marketing/crm/components/regionalLeads'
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
    // A card without a tabindex gives undefined here, so a single such card fails the test.
    expect(page.findAll('article').map(one => one.attributes('tabindex'))).not.toContain(undefined)
  },
)

test('a lead is chosen by a tap on its card or on its tick', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(SelectList)
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(1)
  const ticks = () => page.findAll('[role=checkbox]').map(one => one.attributes('aria-checked'))
  await page.findAll('article')[1].trigger('click')
  // indexOf gives the place of the first ticked card: 1 for the second card, and 0 once the tick
  // of the first has been tapped.
  expect(ticks().indexOf('true')).toBe(1)
  await page.findAll('[role=checkbox]')[0].trigger('click')
  expect(ticks().indexOf('true')).toBe(0)
})

test('a lead stays chosen while the list is searched', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(SelectList)
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(1)
  await page.findAll('article')[0].trigger('click')
  const search = async (text: string) => {
    await page.get('input').setValue(text)
    await page.get('input').trigger('keypress', { keyCode: 13 })
  }
  // A name that nobody has empties the list, so the chosen card leaves the page and its tick must
  // be back when the empty search brings the cards again.
  await search('没有这个人')
  await expect.poll(() => page.findAll('article').length).toBe(0)
  await search('')
  await expect.poll(() => page.findAll('[role=checkbox]')[0]?.attributes('aria-checked')).toBe('true')
  // Confirms while the chosen lead is not among the cards, so the choice can't be taken from what
  // the list shows at that moment.
  await search('没有这个人')
  await page.tap('确定')
  expect(xiansuoData.get()).toBeTruthy()
})
