import { shallowReactive } from 'vue'
import { perPage } from './perPage'
import type { StackPage } from './stack'

/** Loads of each page that replace data on the screen. */
export const reloadsOf = perPage(() => shallowReactive(new Set<Promise<unknown>>()))

/** Notes a load that replaces visible data, until it has ended. Meanwhile a line runs along the top of the page, and a submission waits. */
export function reloading(loading: Promise<void>, page: StackPage) {
  const reloads = reloadsOf(page)
  const end: Promise<unknown> = Promise.allSettled([loading]).then(() => reloads.delete(end))
  reloads.add(end)
  return loading
}

/** Runs `act`, and resolves when the loads that it has caused are shown. */
export async function untilShown(page: StackPage, act: () => unknown) {
  const reloads = reloadsOf(page)
  const before = [...reloads]
  const shown = () => Promise.all([...reloads].filter(end => !before.includes(end)))
  await act()
  await shown()
  await shown() // a newer load may have replaced the first
}
