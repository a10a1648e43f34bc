import { onShow } from '@/runtime/lifecycle'

/**
 * Finds the phone's place by itself, and tries again whenever the user is back, until the record has one: he may have
 * switched the position on, or signed in again. Only the first failure is told.
 */
export function findPlace(hasPlace: () => unknown, locate: (isAgain: boolean) => unknown) {
  let isAgain = false
  onShow(() => {
    if (!isAgain || !hasPlace()) void locate(isAgain)
    isAgain = true
  })
}
