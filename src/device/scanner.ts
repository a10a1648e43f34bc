import { registerPlugin } from '@capacitor/core'
import { say } from '@/runtime/say'
import { announceUse, notAllowed } from './permissions'
import { onPhone } from './platform'

const phoneScanner = registerPlugin<{
  scanBarcode(options: object): Promise<{ ScanResult: string }>
}>('CapacitorBarcodeScanner')

/** The plugin's constants. Importing them would load a whole scanner for browsers. */
const kinds = { qrCodes: 0, all: 17 }
const backCamera = 1
const portrait = 1

async function scanOnPhone(onlyQrCodes: boolean) {
  await announceUse('CAMERA')
  const { ScanResult } = await phoneScanner.scanBarcode({
    hint: onlyQrCodes ? kinds.qrCodes : kinds.all,
    // The plugin wants these, even if nothing is to stand over the camera's picture.
    scanInstructions: ' ',
    scanButton: false,
    scanText: ' ',
    cameraDirection: backCamera,
    scanOrientation: portrait,
    // The other library needs a service that most phones sold in China lack.
    android: { scanningLibrary: 'zxing' },
  })
  return ScanResult
}

const scanInBrowser = async (onlyQrCodes: boolean) =>
  (await import('./scannerInBrowser')).scanPhoto(onlyQrCodes)

/** Returns "" if the user has cancelled the scan, and otherwise throws a message for him. */
function noCode(cause: { code?: string }) {
  if (cause.code === 'OS-PLUG-BARC-0006') return ''
  if (cause.code === 'OS-PLUG-BARC-0007') throw notAllowed('相机', 'the camera', cause)
  throw new Error(say('扫码失败，请稍后重试', 'The scan failed. Please try again later.'), { cause })
}

let isScanning = false

/**
 * Scans a code with the camera. Returns its text, or "" if the user cancels. Rejects with a message for the user, and with
 * `PermissionRefused` where the camera isn't allowed. While a scan is running, a second call never resolves, so that nothing
 * happens twice.
 */
export async function scanCode({ onlyQrCodes = false } = {}): Promise<string> {
  if (isScanning) return new Promise(() => {})
  isScanning = true
  try {
    return await (onPhone ? scanOnPhone(onlyQrCodes).catch(noCode) : scanInBrowser(onlyQrCodes))
  } finally {
    isScanning = false
  }
}
