import { stored } from '@/device/storage'

/** The code that the user has scanned. Any other may come from a link, whose sender would be signed in as its reader. */
export const scannedCode = stored<string>('scannedCode', { until: 'restart' })
