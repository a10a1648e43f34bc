import { shallowRef } from 'vue'

/** What the server says about the user's recorder. Without an answer it counts as not bound. */
export const hushboxDeviceBinding = shallowRef<{
  /** "bound" or "unbound". */
  status: string
  serialNumber?: string | null
  checkedAt?: number
  /** When the home page last asked the server. */
  fetchedAt?: number
}>()
