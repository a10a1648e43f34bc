import { expect, test, vi } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import list from './list.vue'

test('the tabs have their counts without the rows, and lose them when those fail', async () => {
  await signInAs(cast.provinceManager)
  let failing = 'pool-list'
  intercept(url => (url.includes(failing) ? new Response('{}', { status: 500 }) : undefined))
  const page = await mountPage(list)
  const tabs = () => page.findAll('[role=tab]')
  await vi.waitFor(() => expect(tabs()[1].text()).toMatch(/^待跟进\([1-9]\d*\)$/))
  failing = 'countByStatus'
  await tabs()[1].trigger('click')
  await vi.waitFor(() => expect(tabs()[1].text()).toBe('待跟进'))
})
