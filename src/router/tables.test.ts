import { expect, test } from 'vitest'
import { allPages } from '@/areas'
import { builtPages } from './tables'

test('the app knows exactly the pages that have a view, and finds their entries', async () => {
  const loaded = await Promise.all(
    Object.entries(builtPages).map(async ([path, load]) => [path, await load()]),
  )
  const built = Object.entries(allPages).filter(([, page]) => page.view)
  expect(Object.fromEntries(loaded)).toEqual(Object.fromEntries(built))
})
