import { useStackPage, type StackPage } from '@/runtime/stack'
import { latest } from '@/utils/latest'

/** What is being sent now, and by which page. */
export const underWay = new Map<Promise<unknown>, StackPage>()
/** How often pages have begun or ended to send something. */
let turns = 0

/** Keeps what a page sends in the register until it has ended. */
export function registered<Answer>(sending: Promise<Answer>, sender: StackPage) {
  turns++
  underWay.set(sending, sender)
  return sending.finally(() => {
    underWay.delete(sending)
    turns++ // what has loaded meanwhile may not know of it either
  })
}

/** What the page is sending now. */
export const sentBy = (page: StackPage) =>
  [...underWay].flatMap(([task, sender]) => (sender === page ? [task] : []))

/** While it is the same, nothing was sent, and what has loaded since knows of all that was sent before. */
export const sentSoFar = () => turns

/** Resolves once all that pages are sending now has ended, well or not. */
export const allSent = () => Promise.allSettled(underWay.keys())

/**
 * For what loads: the user may come from a page whose save is still on its way. Call this with each load, and
 * `loadAgain` runs each time that another page has sent what it is sending now. Answers whether one is.
 */
export function useLateChanges() {
  const page = useStackPage()
  const last = latest()
  return function follow(loadAgain: () => unknown) {
    const others = [...underWay].flatMap(([task, sender]) => (sender === page ? [] : task.catch(() => {})))
    // Some may never end, and hold up none of the others.
    if (others.length) void last(Promise.race(others), () => (follow(loadAgain), loadAgain()))
    return others.length > 0
  }
}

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
