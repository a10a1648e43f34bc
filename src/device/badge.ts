import { Badge } from '@capawesome/capacitor-badge'

/** Sets the number on the app's icon, if the phone supports it. 0 removes it. */
export const setBadge = (count: number) => Badge.set({ count }).catch(() => {})
