/*
 * Compares the lookup by address with the full list of pages, then checks how dayjs prints a
 * missing or unreadable date.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { allPages } from '@/areas'
import { entryAt } from './tables'

test('the app finds the entry of each page by its address, and none elsewhere', async () => {
  const found = await Promise.all(
    Object.keys(allPages).map(async address => [address, await entryAt(address)?.()]),
  )
  expect(Object.fromEntries(found)).toEqual(allPages)
  expect(entryAt('/pages/task')).toBeUndefined()
})

// The "-" is set in `./subjects`, which `entryAt` imports on demand.
test.each([null, '', '待定'])('shows "%s" in place of a date as an unknown figure', value => {
  expect(dayjs(value).format('M月D日')).toBe('-')
})
