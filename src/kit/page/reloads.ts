import type { StackPage } from '@/runtime/stack'

/** Keeps with the page what it shows already and loads again, until that has ended. */
export function reloading(loading: Promise<void>, { reloads }: StackPage) {
  const end: Promise<unknown> = Promise.allSettled([loading]).then(() => reloads.delete(end))
  reloads.add(end)
  return loading
}

/** Does something, and resolves once the page shows again what that has made it load. */
export async function untilShown({ reloads }: StackPage, act: () => unknown) {
  const before = [...reloads]
  const shown = () => Promise.all([...reloads].filter(end => !before.includes(end)))
  await act()
  await shown()
  await shown() // a load that has begun meanwhile has taken the place of the first
}
