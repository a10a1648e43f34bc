import type { Stored } from '@/device/storage'
import { onShow, onUnload } from '@/runtime/lifecycle'

/**
 * What another page leaves for this one, as `stored(key, { until: 'restart' })`. The page takes it when it shows again.
 * What it hasn't taken goes with the page, so that it never reaches the next record.
 *
 *     onResult(chosenPlace, place => Object.assign(address, place))
 */
export function onResult<Value>(left: Stored<Value>, take: (result: Value) => unknown) {
  onShow(() => {
    const result = left.take()
    if (result !== undefined) take(result)
  })
  onUnload(left.remove)
}
