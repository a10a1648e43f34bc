import { stored } from '@/device/storage'

/** Of the screen that the user has scanned. With the code of his own screen, a link's sender would sign in as its reader. */
export const scannedCode = stored<string>('scannedCode', { until: 'signOut' })
