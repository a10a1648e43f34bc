import { expect, it, vi } from 'vitest'
import { savedOnce } from './savedOnce'

it('saves the same once, and a changed form under its id', async () => {
  const save = vi.fn(async (_: string, id = 7) => id).mockRejectedValueOnce(new Error('offline'))
  const { idOf } = savedOnce(save)
  await expect(idOf('a')).rejects.toThrow('offline')
  expect([await idOf('a'), await idOf('a'), await idOf('b')]).toEqual([7, 7, 7])
  expect(save.mock.calls).toEqual([
    ['a', undefined],
    ['a', undefined],
    ['b', 7],
  ])
})
