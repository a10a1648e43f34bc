import { onUnmounted, reactive, watch } from 'vue'
import { isRefusal, messageOf } from '@/api/operation'
import { stored } from '@/device/storage'
import { toast } from '@/runtime/feedback'
import { onShow } from '@/runtime/lifecycle'
import { announceLoad, type Load } from '@/runtime/loads'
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
 * Takes the result of a page that this one has opened, or what it was opened with itself. Only a result counts as typed. If
 * `take` fails to load something, the page offers another try.
 */
export function onResult<Value>(
  result: HandOver<Value>,
  take: (result: Value) => unknown,
  /** The record that the result belongs to, which has to load first. */
  record?: Pick<Load, 'status'>,
) {
  const page = useStackPage()
  let isGiven = result.get() !== undefined
  const isReady = () => !record || record.status === 'ready'
  const load: Load = reactive({ status: 'ready', retry: takeLeft })
  announceLoad(load)

  async function takeLeft() {
    const left = isReady() ? result.take() : undefined
    if (left === undefined) return
    load.status = 'ready'
    try {
      await take(left)
      if (!isGiven) noteTyped(page)
      isGiven = false
    } catch (error) {
      toast(messageOf(error, '网络超时'))
      if (isRefusal(error)) return
      result.set(left)
      load.status = 'failed'
    }
  }
  onShow(takeLeft)
  watch(isReady, takeLeft, { flush: 'post' })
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
