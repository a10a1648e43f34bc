/*
 * Drives late notes through a lost line, an ended session and a lost answer, and checks when they
 * are sent again and that they count once. A note is told while sending fails, the conditions are
 * changed, and then `resendNotes` or `sendNotes` is called and the requests that arrive are
 * inspected.
 */
import { expect, test, vi } from 'vitest'
import { saveOpinion } from '@/api/marketing/calculator'
import { post } from '@/api/operation'
import { storage } from '@/device/storage'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { workOrders } from '@server/svcdesk/workOrders'
import { intercept, loseAnswer, signInAs } from '@server/testing'
import { resendNotes, sendNotes, tell } from './lateNotes'

const noLine = () => {
  throw new TypeError('Failed to fetch')
}
/**
 * Although the server answers here, this must not count as a refusal, since a refused note is
 * dropped.
 */
const sessionOver = () => Response.json({ code: 101022 }, { status: 401 })

test.each([
  ['the line is down', noLine],
  ['his session has ended', sessionOver],
])(
  'a note for which %s waits until its own user is back, whoever uses the phone meanwhile',
  async (_, answer) => {
    vi.useFakeTimers()
    const signIn = (userId: number) => {
      storage.set('userData', { userId, orgId: 1 })
      storage.set('Token', `token ${userId}`)
    }
    const heard: unknown[] = []
    let isDown = true
    intercept((_, { body }) => {
      if (isDown) return answer()
      heard.push([storage.get('Token'), JSON.parse(body as string)])
      return new Response('{}')
    })

    signIn(1)
    await tell(post<{ id: number }>('called'), { id: 7 }).catch(() => {})
    isDown = false
    signIn(2)
    resendNotes()
    // Advancing by 0 ms lets the pending promises run, so that a wrongly sent note would have been
    // heard by now.
    await vi.advanceTimersByTimeAsync(0)
    expect(heard).toEqual([])
    signIn(1)
    resendNotes()
    await vi.advanceTimersByTimeAsync(0)
    // The token proves that the note went out in the name of the user who told it.
    expect(heard).toEqual([['token 1', { id: 7 }]])
  },
)

test('what was told counts once, though its answer got lost and the line was down for hours', async () => {
  await signInAs(cast.salesperson)
  // The server stores the opinion but the sender sees a failure, so the note stays waiting. It is
  // sent again under the same key, by which the server recognises it even five hours later.
  loseAnswer(/saveOpinion/)
  vi.useFakeTimers()
  const heard = vi.fn()
  await tell(saveOpinion, { opinion: '好用' }, { heard }).catch(() => {})
  setClock(Date.now() + 5 * 3_600_000)
  resendNotes()
  await expect.poll(() => heard).toHaveBeenCalled()
  expect(workOrders.all(one => one.content.endsWith('：好用'))).toHaveLength(1)
})

test('what waits goes out at once before another phone takes over, and then no more', async () => {
  await signInAs(cast.salesperson)
  vi.useFakeTimers()
  const answer = vi.fn(noLine)
  intercept(answer)
  await tell(saveOpinion, { opinion: '好用' }).catch(() => {})
  answer.mockImplementation(() => new Response('{}') as never)
  await sendNotes()
  // One call is the failed first attempt, the other comes from `sendNotes`. The count stays at 2
  // afterwards because the delivered note was forgotten.
  expect(answer).toHaveBeenCalledTimes(2)
  resendNotes()
  expect(answer).toHaveBeenCalledTimes(2)
})
