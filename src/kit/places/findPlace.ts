import { mayLocate } from '@/device/location'
import { onShow } from '@/runtime/lifecycle'

/**
 * Finds the phone's place by itself, and tries again whenever the user is back, until the record has one: he may have
 * switched the position on, or signed in again. Only the first failure is told, and who has refused isn't asked again.
 */
export function findPlace(hasPlace: () => unknown, locate: (isAgain: boolean) => unknown) {
  let isAgain = false
  onShow(async () => {
    if (isAgain && (hasPlace() || !(await mayLocate()))) return
    void locate(isAgain)
    isAgain = true
  })
}
