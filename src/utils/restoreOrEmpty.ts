import { isEqual, pick } from 'es-toolkit'
import { toRaw } from 'vue'

/** The cleared values of each form, by the names of their fields. */
const clearedValues = new WeakMap<object, Map<string, object>>()

/**
 * Clears fields that a new answer doesn't need, and restores them when the former answer is chosen again.
 *
 *     <ChoiceRow v-model="visit.hasExpense" @change="restoreOrEmpty($event === 1, visit, { visitExpenseList: [] })" />
 */
export function restoreOrEmpty<Form extends object>(isAsked: boolean, form: Form, blank: Partial<Form>) {
  const kept = clearedValues.get(toRaw(form)) ?? new Map<string, object>()
  clearedValues.set(toRaw(form), kept)
  const fields = Object.keys(blank) as (keyof Form)[]
  const group = fields.join()
  const typed = pick(form, fields)
  if (!isAsked && !isEqual(typed, blank)) kept.set(group, typed)
  Object.assign(form, isAsked ? kept.get(group) : blank)
  if (isAsked) kept.delete(group)
}
