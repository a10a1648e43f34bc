import { onPhone } from './platform'

/** Reads a code with the camera. Answers with its text, or with "" when the user gives up. */
export async function scanCode({ onlyQrCodes = false } = {}) {
  const { scanOnPhone, scanInBrowser } = await import('./scannerDrivers')
  return (onPhone ? scanOnPhone : scanInBrowser)(onlyQrCodes).catch(() => '')
}
