/*
 * Compares the bodies that reach a mocked `send` with those a form saved, to pin down when
 * `savesOnce` repeats a save and when it adds a learnt id. Failed saves are swallowed, as a form
 * would stay open and save again.
 */
import { expect, it, vi } from 'vitest'
import { savesOnce } from './savesOnce'

const body = (text: string, id?: number) => ({ text, id })

it.each([
  ['a lost one again before a changed one', {}, [body('a'), body('b')], [body('a'), body('a'), body('b', 7)]],
  ['a lost one again', {}, [body('a'), body('a')], [body('a'), body('a')]],
  ['no refused one again', { status: 400 }, [body('a'), body('b')], [body('a'), body('b')]],
  ['a record that has an id as it is', {}, [body('a'), body('b', 3)], [body('a'), body('b', 3)]],
])('sends %s', async (_, failure, saved, sent) => {
  // The first call fails with `failure`: `{}` stands for a lost answer, status 400 for a refusal.
  // Later calls answer with the body's own id, or 7.
  const send = vi.fn(async ({ id = 7 }: ReturnType<typeof body>) => ({ id })).mockRejectedValueOnce(failure)
  const save = savesOnce(send)
  for (const one of saved) await save(one).catch(() => {})
  expect(send.mock.calls.flat()).toEqual(sent)
})

it('knows its record also after a second lost answer', async () => {
  const send = vi.fn(async ({ id = 7 }: ReturnType<typeof body>) => ({ id }))
  const save = savesOnce(send)
  const lose = () => send.mockRejectedValueOnce({})
  lose()
  await save(body('a')).catch(() => {})
  // The save of "b" makes two calls: the repeated "a" answers with 7, then "b" itself is lost. "c"
  // must still go out with 7.
  send.mockResolvedValueOnce({ id: 7 })
  lose()
  await save(body('b')).catch(() => {})
  await save(body('c'))
  expect(send.mock.calls.flat()).toEqual([body('a'), body('a'), body('b', 7), body('c', 7)])
})
