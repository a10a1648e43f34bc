import { onUnmounted, reactive, watch } from 'vue'
import type { Stored } from '@/device/storage'
import { onShow } from '@/runtime/lifecycle'
import { announceLoad, type Load } from '@/runtime/loads'
import { hasGone, stackPages, useStackPage, type StackPage } from '@/runtime/stack'
import { noteTyped } from '@/runtime/typing'

/**
 * Returned by a handler of `onResult` that couldn't use the result. It gets it again when the page repeats its failed loads.
 */
export const notYet = Symbol('not yet')

/** For each page, the handlers of results by their stored value. */
const waiting = new WeakMap<StackPage, Map<unknown, () => unknown>>()

/**
 * Handles a result that another page leaves in `stored(key, { until: 'restart' })`, when this page shows again. The result
 * counts as typed, unless it was there when the page opened. An unused result is removed with the page.
 *
 *     onResult(chosenPlace, place => Object.assign(address, place))
 */
export function onResult<Value>(
  left: Stored<Value>,
  take: (result: Value) => unknown,
  /** The record that the result belongs to, which has to load first. */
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
 * Leaves a result after a request. If the user has gone back before the answer, the page below gets the result at once, if
 * it still expects it.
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
 * Keeps a value in the history for as long as the page is there, also over a restart, and returns it. Without a `value`, it
 * returns the kept one. After a request, wait until the page is on top: `after(0, () => keptByPage('draft', id))`.
 *
 *     const customer = keptByPage('customer', chosenCustomer.get())
 */
export function keptByPage<Value>(name: string, value?: Value): Value | undefined {
  const kept = value === undefined ? history.state?.[name] : JSON.parse(JSON.stringify(value))
  history.replaceState({ ...history.state, [name]: kept }, '')
  return kept
}
