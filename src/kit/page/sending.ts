import { repeatable } from '@/request/repeatable'
import { noteLateChange } from '@/runtime/lifecycle'
import { topPage, type StackPage } from '@/runtime/stack'
import { dayText } from '@/utils/dates'

/** What is being sent now, and by which page. */
export const underWay = new Map<Promise<unknown>, StackPage>()
let turns = 0
/** How often pages have begun or ended to send something. */
export const sentSoFar = () => turns

/** Keeps what a page sends in the register until it has ended. Whoever has gone back meanwhile then reads the outcome. */
export function registered<Answer>(sending: Promise<Answer>, sender: StackPage) {
  turns++
  underWay.set(sending, sender)
  return sending.finally(() => {
    underWay.delete(sending)
    turns++
    if (topPage.value !== sender) noteLateChange()
  })
}

/** What the page is sending now. */
export const sentBy = (page: StackPage) =>
  [...underWay].flatMap(([task, sender]) => (sender === page ? [task] : []))

/** The question of a load. It `knowsAll` until a page begins or ends to send something, or midnight passes. */
export function question<Answer>(ask: () => Promise<Answer>) {
  const moment = () => `${sentSoFar()} ${dayText()}`
  const asked = moment()
  return { ...repeatable(ask), knowsAll: () => asked === moment() }
}

/** Resolves once all that pages are sending now has ended, well or not. */
export const allSent = () => Promise.allSettled(underWay.keys())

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
