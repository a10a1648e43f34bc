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

it('saves the first text again after a correction without an answer, which may have been stored', async () => {
  const stored: string[] = []
  const { idOf } = savedOnce(async (text: string) => {
    stored.push(text)
    if (text === 'b') throw new Error('offline')
    return 7
  })
  await idOf('a')
  await expect(idOf('b')).rejects.toThrow('offline')
  await idOf('a')
  expect(stored).toEqual(['a', 'b', 'a'])
})
