import { expect, onTestFinished, test, vi } from 'vitest'
import { post } from '@/api/operation'
import { storage } from '@/device/storage'
import { intercept } from '@server/testing'
import { tell } from './lateNotes'

test('a note waits until its own user is back, whoever uses the phone meanwhile', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const signIn = (userId: number) => {
    storage.set('userData', { userId, orgId: 1 })
    storage.set('Token', `token ${userId}`)
  }
  const heard: unknown[] = []
  let isDown = true
  intercept((_, { body }) => {
    if (isDown) throw new TypeError('Failed to fetch')
    heard.push([storage.get('Token'), JSON.parse(body as string)])
    return new Response('{}')
  })

  signIn(1)
  await tell(post<{ id: number }>('called'), { id: 7 }).catch(() => {})
  isDown = false
  signIn(2)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(heard).toEqual([])
  signIn(1)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(heard).toEqual([['token 1', { id: 7 }]])
})
