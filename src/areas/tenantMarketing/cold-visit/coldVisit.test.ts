import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { customerCates } from '@/api/customerBook'
import { simulate } from '@/device/platform'
import PickSheet from '@/kit/sheets/PickSheet.vue'
import { endApp, mountPage, type Page } from '@/testing/page'
import { breakDown, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import ColdVisit from './cold-visit-add/index.vue'
import ColdVisits from './cold-visit-list/index.vue'

test('a street that is typed while the phone is looking for a cold visit stays, and stays open', async () => {
  await signInAs(tenantCast.officer)
  simulate({ position: { longitude: 120.15, latitude: 30.27, after: 100 } })
  const page = await mountPage(ColdVisit, { type: 'add' })
  await page.get('button[aria-label=定位]').trigger('click')
  const street = () => page.find<HTMLTextAreaElement>('[placeholder=请输入详细地址]')
  await street().setValue('五金厂东门')
  await page.shows('杭州市')
  expect(street().element?.value).toBe('五金厂东门') // a located street is only shown
})

test('what was noted about a cold visit is there again when the camera has ended the app, but not its place', async () => {
  await signInAs(tenantCast.officer)
  const field = (page: Page, placeholder: string) =>
    page.get<HTMLInputElement>(`[placeholder=${placeholder}]`)
  const before = await mountPage(ColdVisit, { type: 'add' })
  await field(before, '请输入客户名称').setValue('五金厂')
  await field(before, '请输入详细地址').setValue('东门')
  await endApp()
  const page = await mountPage(ColdVisit, { type: 'add' })
  const shown = ['请输入客户名称', '请输入详细地址'].map(one => field(page, one).element.value)
  expect(shown).toEqual(['五金厂', ''])
})

test('the category that somebody becomes a customer of stays chosen when his record fails to load', async () => {
  await signInAs(tenantCast.officer)
  breakDown(/queryColdVisitDetail/, 1)
  const page = await mountPage(ColdVisits)
  await page.tap('转客户')
  const sheet = page.findAllComponents(PickSheet as Component).at(-1)!
  const fleet = { dicCode: customerCates.fleet, dicValue: '车队客户' }
  sheet.vm.$emit('confirm', fleet)
  await page.shows('网络超时')
  expect(sheet.props()).toMatchObject({ show: true, chosen: fleet.dicValue })
})
