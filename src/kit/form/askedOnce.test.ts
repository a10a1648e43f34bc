import { expect, it } from 'vitest'
import { askedOnce } from './askedOnce'

// "a!" gets no answer, "a?" is refused.
it.each([
  ['about what was granted, until the input changes', 'a a b b a', 'a b a'],
  ['again after a refusal', 'a? a a', 'a? a'],
  ['about what may be stored, though a question about something else has failed since', 'a b! a', 'a b!'],
])('asks once %s', async (_, script, expected) => {
  const asked: string[] = []
  let ending = ''
  const mayBeSent = askedOnce(async (input: string) => {
    asked.push(input + ending)
    if (ending === '!') throw new Error('offline')
    return !ending
  })
  for (const [input, end = ''] of script.split(' ')) {
    ending = end
    await mayBeSent(input).catch(() => {})
  }
  expect(asked.join(' ')).toBe(expected)
})
