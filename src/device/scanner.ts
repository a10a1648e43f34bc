import { registerPlugin } from '@capacitor/core'
import { aboutToUse } from './permissions'
import { onPhone } from './platform'

const phoneScanner = registerPlugin<{
  scanBarcode(options: object): Promise<{ ScanResult: string }>
}>('CapacitorBarcodeScanner')

/** The plugin's own numbers. Its script would bring along a whole scanner for browsers. */
const kinds = { qrCodes: 0, all: 17 }
const backCamera = 1
const portrait = 1

async function scanOnPhone(onlyQrCodes: boolean) {
  await aboutToUse('CAMERA')
  const { ScanResult } = await phoneScanner.scanBarcode({
    hint: onlyQrCodes ? kinds.qrCodes : kinds.all,
    scanInstructions: ' ',
    scanButton: false,
    scanText: ' ',
    cameraDirection: backCamera,
    scanOrientation: portrait,
    // The other library needs a service that most phones sold in China don't have.
    android: { scanningLibrary: 'zxing' },
  })
  return ScanResult
}

const scanInBrowser = async (onlyQrCodes: boolean) =>
  (await import('./scannerInBrowser')).scanPhoto(onlyQrCodes)

/** Reads a code with the camera. Answers with its text, or with "" when the user gives up. */
export const scanCode = ({ onlyQrCodes = false } = {}) =>
  (onPhone ? scanOnPhone : scanInBrowser)(onlyQrCodes).catch(() => '')
