import { expect, test, vi } from 'vitest'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import index from './index.vue'

test('at a gate that was left open overnight, today is today', async () => {
  vi.setSystemTime('2026-12-31 18:00')
  await signInAs(cast.headquarters)
  const page = await mountPage(index)
  const first = () => page.get('[role=tab]').text()
  expect(first()).toBe('今天31')
  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  expect(first()).toBe('今天01')
})
