import { computed, reactive, watch } from 'vue'
import type { Stored } from '@/device/storage'
import { onShow, onUnload } from '@/runtime/lifecycle'
import { announceLoad, useLoads, type Load } from '@/runtime/loads'

/** The answer of a taker that couldn't use the result: it gets the same again with whatever else has failed to load. */
export const notYet = Symbol('not yet')

/**
 * What another page leaves for this one, as `stored(key, { until: 'restart' })`. The page takes it when it shows again.
 * What it hasn't taken goes with the page, so that it never reaches the next record.
 *
 *     onResult(chosenPlace, place => Object.assign(address, place))
 */
export function onResult<Value>(left: Stored<Value>, take: (result: Value) => unknown) {
  let last: Value
  async function use(result: Value) {
    last = result
    const answer = await take(result)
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

  const { status } = useLoads()
  const isLoading = computed(() => status.value === 'loading')
  /** After a restart the page must load first what the result belongs into. */
  let isNew = true
  function takeLeft() {
    isNew &&= isLoading.value && left.get() !== undefined
    const result = isNew ? undefined : left.take()
    if (result !== undefined) return use(result)
  }
  onShow(takeLeft)
  watch(isLoading, () => isNew && takeLeft(), { flush: 'post' })
  onUnload(left.remove)
}
