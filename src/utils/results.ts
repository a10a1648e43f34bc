import { onUnmounted, reactive, watch } from 'vue'
import type { Stored } from '@/device/storage'
import { onShow } from '@/runtime/lifecycle'
import { announceLoad, type Load } from '@/runtime/loads'
import { hasGone, stackPages, useStackPage, type StackPage } from '@/runtime/stack'
import { noteTyped } from '@/runtime/typing'

/** The answer of a taker that couldn't use the result: it gets the same again with whatever else has failed to load. */
export const notYet = Symbol('not yet')

/** What each page waits for, and how it takes that. */
const waiting = new WeakMap<StackPage, Map<unknown, () => unknown>>()

/**
 * What another page leaves for this one, as `stored(key, { until: 'restart' })`. The page takes it when it shows again.
 * It counts as typed there, unless the page was opened with it. What the page hasn't taken goes with it, so that it never
 * reaches the next record.
 *
 *     onResult(chosenPlace, place => Object.assign(address, place))
 */
export function onResult<Value>(
  left: Stored<Value>,
  take: (result: Value) => unknown,
  /** What the result goes into. After a restart that loads first. */
  record?: Pick<Load, 'status'>,
) {
  const page = useStackPage()
  let isGiven = left.get() !== undefined
  let last: Value
  async function use(result: Value) {
    last = result
    const answer = await take(result)
    if (!isGiven) noteTyped(page)
    isGiven = false
    if (last === result) load.status = answer === notYet ? 'failed' : 'ready'
  }
  const load: Load = reactive({
    status: 'ready',
    retry() {
      if (load.status !== 'failed') return
      load.status = 'loading'
      return use(last)
    },
  })
  announceLoad(load)

  const isReady = () => !record || record.status === 'ready'
  function takeLeft() {
    const result = isReady() ? left.take() : undefined
    if (result !== undefined) return use(result)
  }
  onShow(takeLeft)
  watch(isReady, takeLeft, { flush: 'post' })

  const takers = waiting.get(page) ?? new Map<unknown, () => unknown>()
  waiting.set(page, takers.set(left, takeLeft))
  onUnmounted(() => {
    takers.delete(left)
    left.remove()
  })
}

/**
 * Leaves a result that comes with an answer. Whoever didn't wait for that is back on the page below, or already at the
 * next record: only the page below gets it then, at once.
 *
 *     const leave = useLateResult()
 *     leave(newContact, await addContact(form))
 */
export function useLateResult() {
  const page = useStackPage()
  const below = stackPages[stackPages.indexOf(page) - 1]
  return <Value>(left: Stored<Value>, result: NoInfer<Value>) => {
    if (!hasGone(page)) return left.set(result)
    const take = waiting.get(below)?.get(left)
    if (!take) return
    left.set(result)
    void take()
  }
}

/**
 * What the page was opened with, or has come to since. Answers with the value, or else with the last one, which the history
 * keeps while the page is there: the app may start again on it. What comes with an answer waits for the page to be on top, or
 * another one would get it: `after(0, () => keptByPage('draft', id))`.
 *
 *     const customer = keptByPage('customer', chosenCustomer.get())
 */
export function keptByPage<Value>(name: string, value?: Value): Value | undefined {
  const kept = value === undefined ? history.state?.[name] : JSON.parse(JSON.stringify(value))
  history.replaceState({ ...history.state, [name]: kept }, '')
  return kept
}
