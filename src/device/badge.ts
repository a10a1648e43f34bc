import { Badge } from '@capawesome/capacitor-badge'

/** The number on the app's icon; 0 removes it. Not every phone and browser shows one. */
export const setBadge = (count: number) => Badge.set({ count }).catch(() => {})
