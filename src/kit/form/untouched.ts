import { cloneDeep, isEqual } from 'es-toolkit'

/**
 * Fills in what a server or a picture tells, but never over the user's own input: a field takes an answer only while
 * it holds what it held at first, or what the answer before has put there. Made just before asking, it only keeps what
 * is entered meanwhile. Another try after a failure needs the same one: a new one would take what was entered for known.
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
