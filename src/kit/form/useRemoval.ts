import { pull } from 'es-toolkit'
import { usePage } from '@/runtime/usePage'

/** Whether the entry holds a text or a file. Numbers and flags have default values. */
const holdsInput = (entry: unknown): boolean =>
  typeof entry === 'string'
    ? Boolean(entry.trim())
    : entry instanceof File || Object.values(entry ?? {}).some(holdsInput)

/**
 * Removes a card from a form, and asks first if the user has filled it in. For a row of two or three fields, no question is
 * needed.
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
