import { shallowReactive } from 'vue'
import { perPage } from './perPage'
import type { StackPage } from './stack'

/** What a page loads again, while the former answers stay in sight. */
export const reloadsOf = perPage(() => shallowReactive(new Set<Promise<unknown>>()))

/** Counts a load among them until it has ended. */
export function reloading(loading: Promise<void>, page: StackPage) {
  const reloads = reloadsOf(page)
  const end: Promise<unknown> = Promise.allSettled([loading]).then(() => reloads.delete(end))
  reloads.add(end)
  return loading
}

/** Does something, and resolves once the page shows again what that has made it load. */
export async function untilShown(page: StackPage, act: () => unknown) {
  const reloads = reloadsOf(page)
  const before = [...reloads]
  const shown = () => Promise.all([...reloads].filter(end => !before.includes(end)))
  await act()
  await shown()
  await shown() // a load that has begun meanwhile has taken the place of the first
}
