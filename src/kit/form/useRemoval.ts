import { pull } from 'es-toolkit'
import { usePage } from '@/runtime/usePage'

/** Numbers and flags are there from the beginning. */
const holdsInput = (entry: unknown): boolean =>
  typeof entry === 'string'
    ? Boolean(entry.trim())
    : entry instanceof File || Object.values(entry ?? {}).some(holdsInput)

/**
 * Takes a card of many fields or photos out of a form, and asks first if it holds any. A row of two or three fields is
 * typed again in no time: it goes at once.
 *
 *     const remove = useRemoval()
 *     <button @click="remove(form.policies, policy, `保单${index + 1}`)">删除</button>
 */
export function useRemoval() {
  const { modal } = usePage()
  return async <Entry>(entries: Entry[], entry: Entry, name: string) => {
    if (holdsInput(entry) && !(await modal({ content: `确认要删除${name}吗？` }))) return
    pull(entries, [entry])
  }
}
