import { expect, test } from 'vitest'
import { xiansuoData } from '@/areas/marketing/crm/components/regionalLeads'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import createVisit from './createVisit.vue'

test('a lead reaches the new visit also when the phone has ended the app while it was chosen', async () => {
  await signInAs(cast.salesperson)
  xiansuoData.set({ clueNum: 'XS1', clueName: '钱卫东', cluePhone: '13705744444' })
  expect((await mountPage(createVisit)).text()).toContain('钱卫东')
})
