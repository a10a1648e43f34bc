import { expect, test } from 'vitest'
import { signInWithoutRole } from '@/areas/digitalMarketing/components/testing'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import PrivateLeads from './index.vue'

test('a consultant whose role comes late is offered his own states', async () => {
  const roleComes = await signInWithoutRole(cast.salesperson)
  const page = await mountPage(PrivateLeads)
  const first = () => page.findAll('[role=tab]').map(tab => tab.text())[1]
  expect(first()).toBe('待分配')
  await roleComes()
  await expect.poll(first).not.toBe('待分配')
})
