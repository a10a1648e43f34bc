import { expect, test } from 'vitest'
import { signInWithoutRole } from '@/areas/digitalMarketing/components/testing'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import NewLead from './index.vue'

test('a manager whose role comes late can still assign a new lead', async () => {
  const roleComes = await signInWithoutRole(cast.provinceManager)
  const page = await mountPage(NewLead)
  expect(page.text()).not.toContain('分配人员')
  await roleComes()
  await page.shows('分配人员')
})
