import { storage } from '@/device/storage'
import { onShow, onUnload } from '@/runtime/lifecycle'

/**
 * What other pages leave for this one in the storage: each key with what it does here. The page takes it when it
 * shows again. What nobody has taken goes with the page, so that it never reaches the next record.
 *
 *     onResults({ mapLocationData: place => Object.assign(address, place) })
 */
export function onResults(takers: Record<string, (result: any) => void>) {
  onShow(() => {
    for (const [key, take] of Object.entries(takers)) {
      const result = storage.take(key)
      if (result !== '') take(result)
    }
  })
  onUnload(() => Object.keys(takers).forEach(storage.remove))
}
