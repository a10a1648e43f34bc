import { expect, it } from 'vitest'
import { doneOnce } from './doneOnce'

// "a!" gets no answer, "a?" is refused. "-" forgets.
it.each([
  ['what has gone well, until the input changes', 'a a b b', 'a b'],
  ['what was refused again', 'a? a a', 'a? a'],
  ['all again once it has forgotten', 'a - a', 'a a'],
  [
    'the first text again after a correction without an answer, which may have been stored',
    'a b! a',
    'a b! a',
  ],
])('does %s', async (_, script, expected) => {
  const acts: string[] = []
  let ending = ''
  const step = doneOnce(async (input: string) => {
    acts.push(input + ending)
    if (ending === '!') throw new Error('offline')
    return !ending
  })
  for (const [input, end = ''] of script.split(' ')) {
    if (input === '-') {
      step.forget()
      continue
    }
    ending = end
    await step(input).catch(() => {})
  }
  expect(acts.join(' ')).toBe(expected)
})
