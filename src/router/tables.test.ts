import { expect, test } from 'vitest'
import { allPages } from '@/areas'
import { pageEntries } from './tables'

test('the app knows exactly the pages of the tables, and finds their entries', async () => {
  const loaded = await Promise.all(
    Object.entries(pageEntries).map(async ([path, load]) => [path, await load()]),
  )
  expect(Object.fromEntries(loaded)).toEqual(allPages)
})
