import { toast } from '@/runtime/feedback'
import { choosePictures } from './camera'
import { aboutToUse } from './permissions'
import { onPhone } from './platform'

const library = () => import('@capacitor/barcode-scanner')

async function scanOnPhone(onlyQrCodes: boolean) {
  const {
    CapacitorBarcodeScanner: scanner,
    CapacitorBarcodeScannerTypeHint: kinds,
    CapacitorBarcodeScannerCameraDirection: cameras,
    CapacitorBarcodeScannerAndroidScanningLibrary: libraries,
  } = await library()
  await aboutToUse('CAMERA')
  const { ScanResult } = await scanner.scanBarcode({
    hint: onlyQrCodes ? kinds.QR_CODE : kinds.ALL,
    cameraDirection: cameras.BACK,
    // The other one needs a service that most phones sold in China don't have.
    android: { scanningLibrary: libraries.ZXING },
  })
  return ScanResult
}

/** A browser reads the code from a photo. */
async function scanInBrowser(onlyQrCodes: boolean) {
  const {
    files: [photo],
  } = await choosePictures({ sources: ['camera'] })
  if (!photo) return ''
  const { Html5Qrcode, Html5QrcodeSupportedFormats: kinds } = await import('html5-qrcode')
  const stage = Object.assign(document.createElement('div'), { id: 'scanner', hidden: true })
  document.body.append(stage)
  try {
    const scanner = new Html5Qrcode(stage.id, {
      formatsToSupport: onlyQrCodes ? [kinds.QR_CODE] : undefined,
      verbose: false,
    })
    return await scanner.scanFile(photo, false).catch(() => {
      toast('未识别到条码')
      return ''
    })
  } finally {
    stage.remove()
  }
}

/** Reads a code with the camera. Answers with its text, or with "" when the user gives up. */
export const scanCode = ({ onlyQrCodes = false } = {}) =>
  (onPhone ? scanOnPhone : scanInBrowser)(onlyQrCodes).catch(() => '')
