import { expect, test } from 'vitest'
import { signInWithoutRole } from '@/areas/digitalMarketing/components/testing'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import Todos from './index.vue'

test('a manager whose role comes late sees what waits for him', async () => {
  const roleComes = await signInWithoutRole(cast.provinceManager)
  const page = await mountPage(Todos)
  await roleComes()
  await expect.poll(() => page.findAll('[role=tab]').map(tab => tab.text())[0]).toMatch(/^待分配[1-9]/)
  await expect.poll(() => page.text()).toContain('下发时间')
})
