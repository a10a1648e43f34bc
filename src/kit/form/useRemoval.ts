import { usePage } from '@/runtime/usePage'

/** Numbers and flags are there from the beginning. */
const holdsInput = (entry: unknown): boolean =>
  typeof entry === 'string'
    ? Boolean(entry.trim())
    : entry instanceof File || Object.values(entry ?? {}).some(holdsInput)

/**
 * Takes an entry out of a form, and asks first where that would lose what was entered: its button is easily hit in place
 * of the one beside it.
 *
 *     const remove = useRemoval()
 *     <button @click="remove(form.expenses, expense, `费用${index + 1}`)">删除</button>
 */
export function useRemoval() {
  const { modal } = usePage()
  return async <Entry>(entries: Entry[], entry: Entry, name: string) => {
    if (holdsInput(entry) && !(await modal({ content: `确认要删除${name}吗？` }))) return
    const place = entries.indexOf(entry) // of two equal texts, one goes
    if (place >= 0) entries.splice(place, 1)
  }
}
