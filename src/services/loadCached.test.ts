/*
 * Counts how often an operation is really called while `loadCached` is asked repeatedly. The steps
 * build on one another, since the call count runs on through the test.
 */
import { expect, it, vi } from 'vitest'
import { post } from '@/api/operation'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { loadCached } from './loadCached'

it('asks once for all pages, but anew after a failure, while none has come, for other parameters and for the next user', async () => {
  const ask = vi.fn(async (branch?: number) => branch)
  // The cache key contains the operation's `path`, so the mock has to carry the properties of a
  // real operation.
  const operation = Object.assign(ask, post<number, number | undefined>('api/branches'))
  const askedFor = async (branch: number) => {
    expect(await loadCached(operation, branch)).toBe(branch)
    return ask.mock.calls.length
  }
  await signInAs(cast.branchHead)
  // An answer that never comes, on a page that the user leaves.
  ask.mockReturnValueOnce(new Promise(() => {}))
  void loadCached(operation, 1)
  ask.mockRejectedValueOnce(new Error('no line'))
  await expect(loadCached(operation, 1)).rejects.toThrow('no line')
  // The hanging and the failed call made 2 and left nothing in the cache. Branch 1 is the third,
  // its repeat is served from the cache, and branch 2 is the fourth.
  expect([await askedFor(1), await askedFor(1), await askedFor(2)]).toEqual([3, 3, 4])
  await signInAs(cast.provinceManager)
  expect([await askedFor(1), await askedFor(1)]).toEqual([5, 5])
})
