import { shallowRef } from 'vue'

/** The user's recorder as the server knows it. Until the server has answered, no recorder counts as bound. */
export const hushboxDeviceBinding = shallowRef<{
  /** "bound" or "unbound". */
  status: string
  serialNumber?: string | null
  checkedAt?: number
  /** When the home page last asked the server. */
  fetchedAt?: number
}>()
