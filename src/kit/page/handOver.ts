import { onUnmounted, watch } from 'vue'
import { messageOf } from '@/api/operation'
import { stored } from '@/device/storage'
import { toast } from '@/runtime/feedback'
import { onShow } from '@/runtime/lifecycle'
import type { Load } from '@/runtime/loads'
import { useStackPage } from '@/runtime/stack'
import { noteTyped } from '@/runtime/typing'

/**
 * What one page hands to another: a record to the page that it opens, or a result to the page that has opened it. Ids and
 * texts go into the address instead.
 *
 *     export const editedOrder = handOver<Order>('editedOrder')
 *     editedOrder.set(order), open('/orders/edit') // hands it down: the page reads `openedWith(editedOrder)`
 *     editedOrder.set(order), back() // hands it back: `onResult(editedOrder, order => …)` takes it
 */
export const handOver = <Value>(key: string) => ({ ...stored<Value>(key, { until: 'restart' }), key })
export type HandOver<Value> = ReturnType<typeof handOver<Value>>

/** Returns what this page was opened with. The page keeps it, also over a restart. */
export const openedWith = <Value>(given: HandOver<Value>) => keptByPage(given.key, given.take())

/**
 * Takes the result of a page that this one has opened, or what it was opened with itself. Only a result counts as typed. A
 * failure of `take` shows as a toast.
 */
export function onResult<Value>(
  result: HandOver<Value>,
  take: (result: Value) => unknown,
  /** The record that the result belongs to, which has to load first. */
  record?: Pick<Load, 'status'>,
) {
  const page = useStackPage()
  /** The value that is there at first comes from the page below. */
  let isGivenByOpener = result.get() !== undefined
  const isReady = () => !record || record.status === 'ready'
  async function takeResult() {
    const left = isReady() ? result.take() : undefined
    if (left === undefined) return
    try {
      await take(left)
      if (!isGivenByOpener) noteTyped(page)
      isGivenByOpener = false
    } catch (error) {
      toast(messageOf(error, '网络超时'))
    }
  }
  onShow(takeResult)
  watch(isReady, takeResult, { flush: 'post' })
  onUnmounted(result.remove)
}

/**
 * Keeps a value in the history for as long as the page is there, also over a restart, and returns it. Without a `value`, it
 * returns the kept one. After a request, wait until the page is on top: `after(0, () => keptByPage('draft', id))`.
 */
export function keptByPage<Value>(name: string, value?: Value): Value | undefined {
  const kept = value === undefined ? history.state?.[name] : JSON.parse(JSON.stringify(value))
  history.replaceState({ ...history.state, [name]: kept }, '')
  return kept
}
