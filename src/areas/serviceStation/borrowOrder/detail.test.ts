import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { leaveNull, signInAs } from '@server/testing'
import detail from './detail.vue'

test('an address in a city without districts names none', async () => {
  await signInAs(cast.serviceAdvisor)
  leaveNull('district')
  const page = await mountPage(detail, { id: String(demoBorrowId('lent')) })
  await page.shows('收货地址')
  expect(page.text()).not.toContain('null')
})
