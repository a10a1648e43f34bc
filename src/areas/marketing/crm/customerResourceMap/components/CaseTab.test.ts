/*
 * Mounts the tab with a region that changes from outside, and follows which tab is marked as it
 * loses its branch and gets it back. The choice of 其他区域 must survive the time in which that tab is
 * gone.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, shallowRef } from 'vue'
import type { SalesRegion } from '@/api/marketing/salesOrganisation'
import { mountPage } from '@/testing/page'
import { salesCast } from '@server/marketing/cast'
import { branches } from '@server/marketing/salesOrganisation'
import { signInAs } from '@server/testing'
import CaseTab from './CaseTab.vue'

test('the tab whose cases show is the marked one, also once the other has gone with its branch', async () => {
  await signInAs(salesCast.administrator)
  const branch = { companyId: String(branches()[0].id) }
  const region = shallowRef<SalesRegion>(branch)
  const page = await mountPage(() => h(CaseTab, { region: region.value }))
  const marked = () => page.get('[role=tab][aria-selected=true]').text()
  await page.tab('其他区域').trigger('click')
  expect(marked()).toMatch('其他区域')
  // Without a branch the mark has to move to 当前区域, or no tab would be marked and `get` would
  // throw.
  region.value = {}
  await flushPromises()
  expect(marked()).toMatch('当前区域')
  region.value = branch
  await flushPromises()
  expect(marked()).toMatch('其他区域')
})
