import { handOver } from '@/kit/page/handOver'

/** The scanned code. It never comes from the page's address: the sender of a link would be signed in as its reader. */
export const scannedCode = handOver<string>('scannedCode')
