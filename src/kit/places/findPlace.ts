import { mayLocate } from '@/device/location'
import { onShow } from '@/runtime/lifecycle'

/**
 * Locates the phone without a tap, and again whenever the user returns, until the record has a place: he may have switched
 * location on meanwhile. Only the first failure shows a message. It ends once the user has refused the permission.
 */
export function findPlace(hasPlace: () => unknown, locate: (hasTried: boolean) => unknown) {
  let hasTried = false
  onShow(async () => {
    if (hasTried && (hasPlace() || !(await mayLocate()))) return
    void locate(hasTried)
    hasTried = true
  })
}
