/*
 * Checks the choice of a region on the transfer page: down to a district with transferType '2',
 * and province and city with '1'. Choices are made by opening a level and emitting confirm on
 * PickSheet, from the top level down.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { t } from '@/locale'
import type { Region } from '@/utils/regions'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { regionalLeads } from '@server/marketing/leads/leads'
import { signInAs } from '@server/testing'
import transfer from './transfer.vue'

it('gives a lead to the region that was chosen, down to its district', async () => {
  await signInAs(cast.salesperson)
  const { id, number: clueNum } = regionalLeads.find(one => one.memberId === cast.salesperson.memberId)!
  const page = await mountPage(transfer, { clueNum, transferType: '2' })
  const wheel = page.getComponent({ name: 'PickSheet' })
  let chosen: Region | undefined
  // The index is the place of the button that opens the level. After the last round chosen is the
  // district 玄武区, whose code the lead must get in the end.
  for (const [level, name] of ['江苏省', '南京市', '玄武区'].entries()) {
    await page.findAll('[role=button]')[level].trigger('click')
    chosen = (wheel.props('items') as Region[]).find(one => one.name === name)
    wheel.vm.$emit('confirm', chosen)
    await flushPromises()
  }
  // Confirming the province that is already chosen must not empty the city and the district, or
  // the stored regionCode would no longer be that of the district.
  await page.findAll('[role=button]')[0].trigger('click')
  await page.get('[aria-selected=true]').trigger('click') // the same province again
  await page.get('textarea').setValue('客户在南京')
  await page.tap('分配')
  await page.shows('分配成功')
  expect(regionalLeads.get(id)).toMatchObject({ regionCode: chosen!.code })
})

it('lets go of a region that was chosen by mistake, with what lies in it', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(transfer, { clueNum: '1', transferType: '1' })
  for (const [level, name] of ['江苏省', '南京市'].entries()) {
    // The first row is passed over: level 0 opens the row at index 1, level 1 the one at index 2.
    await page.findAll('.row')[level + 1].trigger('click')
    page.getComponent({ name: 'PickSheet' }).vm.$emit('confirm', { code: '', name })
    await flushPromises()
  }
  // Takes the first clear button on the page; its one click has to bring back the placeholders of
  // both province and city. The s flag lets the pattern run across line breaks.
  await page.get(`button[aria-label=${t('common.clear')}]`).trigger('click')
  expect(page.text()).toMatch(/请选择省.*请选择市/s)
})
