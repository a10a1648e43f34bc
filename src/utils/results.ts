import type { Stored } from '@/device/storage'
import { onShow, onUnload } from '@/runtime/lifecycle'

/** The answer of a taker that couldn't use the result: it gets the same again when the page next shows. */
export const notYet = Symbol('not yet')

/**
 * What another page leaves for this one, as `stored(key, { until: 'restart' })`. The page takes it when it shows again.
 * What it hasn't taken goes with the page, so that it never reaches the next record.
 *
 *     onResult(chosenPlace, place => Object.assign(address, place))
 */
export function onResult<Value>(left: Stored<Value>, take: (result: Value) => unknown) {
  let last: Value | undefined
  let unused: Value | undefined
  onShow(async () => {
    const result = left.take() ?? unused
    unused = undefined
    if (result === undefined) return
    last = result
    if ((await take(result)) === notYet && last === result) unused = result
  })
  onUnload(left.remove)
}
