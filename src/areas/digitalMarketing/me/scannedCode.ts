import { stored } from '@/device/storage'

/** The scanned code. It never comes from the page's address: the sender of a link would be signed in as its reader. */
export const scannedCode = stored<string>('scannedCode', { until: 'restart' })
