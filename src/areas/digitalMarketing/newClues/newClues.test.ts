import { expect, test } from 'vitest'
import { useUserStore } from '@/store/modules/user'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import NewLead from './index.vue'

test('a manager whose role comes late can still assign a new lead', async () => {
  let isBroken = true
  intercept(url => {
    if (isBroken && url.includes('employee/roles')) return Response.json({}, { status: 500 })
  })
  await signInAs(cast.provinceManager).catch(() => {})
  const page = await mountPage(NewLead)
  expect(page.text()).not.toContain('分配人员')
  isBroken = false
  await useUserStore().complete()
  await expect.poll(() => page.text()).toContain('分配人员')
})
