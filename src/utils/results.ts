import { reactive, watch } from 'vue'
import type { Stored } from '@/device/storage'
import { onShow, onUnload } from '@/runtime/lifecycle'
import { announceLoad, type Load } from '@/runtime/loads'
import { useStackPage } from '@/runtime/stack'
import { noteTyped } from '@/runtime/typing'

/** The answer of a taker that couldn't use the result: it gets the same again with whatever else has failed to load. */
export const notYet = Symbol('not yet')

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
  watch(isReady, takeLeft, { once: true, flush: 'post' })
  onUnload(left.remove)
}
