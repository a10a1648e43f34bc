import { cloneDeep, isEqual } from 'es-toolkit'

/**
 * Fills in values from a server or a picture, but never over the user's input: a field changes only while it still has its
 * first value, or the one that was filled in last. Call it before the request, and keep it for a repeated one.
 *
 *     const fill = untouched(form)
 *     useRecord(() => getEmployee(), { loaded: ({ phone }) => fill({ phone }) })
 */
export function untouched<Form extends object>(form: Form, known: Partial<Form> = cloneDeep(form)) {
  return (answer: Partial<Form>) => {
    for (const key of Object.keys(answer) as (keyof Form)[]) {
      if (!isEqual(form[key], known[key])) continue
      form[key] = answer[key]!
      known[key] = cloneDeep(answer[key]!)
    }
  }
}
