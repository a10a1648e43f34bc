import { isEqual, pick } from 'es-toolkit'
import { toRaw } from 'vue'

/** By the forms and the names of the fields that go together. */
const waiting = new WeakMap<object, Map<string, object>>()

/**
 * What only one answer asks for goes with any other, and is back with that answer: a tap on the wrong one costs nothing.
 *
 *     <ChoiceRow v-model="visit.hasExpense" @change="emptyUnless($event === 1, visit, { visitExpenseList: [] })" />
 */
export function emptyUnless<Form extends object>(isAsked: boolean, form: Form, blank: Partial<Form>) {
  const kept = waiting.get(toRaw(form)) ?? new Map<string, object>()
  waiting.set(toRaw(form), kept)
  const fields = Object.keys(blank) as (keyof Form)[]
  const group = fields.join()
  const typed = pick(form, fields)
  if (!isAsked && !isEqual(typed, blank)) kept.set(group, typed)
  Object.assign(form, isAsked ? kept.get(group) : blank)
  if (isAsked) kept.delete(group)
}
