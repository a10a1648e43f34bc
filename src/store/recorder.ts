import { shallowRef } from 'vue'

/** What the server says about the user's recorder. Without an answer it counts as not bound. */
export const hushboxDeviceBinding = shallowRef<{ status: 'bound' | 'unbound'; serialNumber?: string }>()
