import {
  CapacitorBarcodeScanner,
  CapacitorBarcodeScannerAndroidScanningLibrary as Library,
  CapacitorBarcodeScannerCameraDirection as Camera,
  CapacitorBarcodeScannerTypeHint as Kind,
} from '@capacitor/barcode-scanner'
import { Html5Qrcode, Html5QrcodeSupportedFormats } from 'html5-qrcode'
import { toast } from '@/runtime/feedback'
import { choosePictures } from './camera'
import { aboutToUse } from './permissions'

export async function scanOnPhone(onlyQrCodes: boolean) {
  await aboutToUse('CAMERA')
  const { ScanResult } = await CapacitorBarcodeScanner.scanBarcode({
    hint: onlyQrCodes ? Kind.QR_CODE : Kind.ALL,
    cameraDirection: Camera.BACK,
    // The other one needs a service that most phones sold in China don't have.
    android: { scanningLibrary: Library.ZXING },
  })
  return ScanResult
}

/** Reads the code from a photo. */
export async function scanInBrowser(onlyQrCodes: boolean) {
  const { files } = await choosePictures({ sources: ['camera'] })
  if (!files.length) return ''
  const stage = Object.assign(document.createElement('div'), { id: 'scanner', hidden: true })
  document.body.append(stage)
  const formatsToSupport = onlyQrCodes ? [Html5QrcodeSupportedFormats.QR_CODE] : undefined
  try {
    return await new Html5Qrcode(stage.id, { formatsToSupport, verbose: false }).scanFile(files[0], false)
  } catch {
    toast('未识别到条码')
    return ''
  } finally {
    stage.remove()
  }
}
