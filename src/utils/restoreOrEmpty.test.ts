/*
 * Checks that `restoreOrEmpty` keeps cleared values per form and gives them back only once.
 */
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { restoreOrEmpty } from './restoreOrEmpty'

const blank = { costs: [] as string[], note: '' }

test('what an answer asks for goes with another one, and is back with it', () => {
  const form = reactive({ costs: ['过路费'], note: '', other: '其他' })
  restoreOrEmpty(false, form, blank)
  expect(form).toEqual({ costs: [], note: '', other: '其他' })
  // The fields equal `blank` by now, so nothing is stored over the kept '过路费', and the next call
  // can still restore it.
  restoreOrEmpty(false, form, blank) // a second answer that doesn't need the fields either
  restoreOrEmpty(true, form, blank)
  expect(form).toEqual({ costs: ['过路费'], note: '', other: '其他' })
})

test('what was deleted since stays deleted, and another form has its own', () => {
  const [form, another] = [reactive({ ...blank, costs: ['过路费'] }), reactive({ ...blank })]
  for (const isAsked of [false, true]) restoreOrEmpty(isAsked, form, blank)
  // The restoring above used up the kept value, and an empty list isn't kept, so the second round
  // has nothing to bring back.
  form.costs = []
  for (const isAsked of [false, true]) restoreOrEmpty(isAsked, form, blank)
  restoreOrEmpty(true, another, blank)
  expect([form.costs, another.costs]).toEqual([[], []])
})
