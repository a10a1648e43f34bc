import { Html5Qrcode, Html5QrcodeSupportedFormats } from 'html5-qrcode'
import { toast } from '@/runtime/feedback'
import { choosePictures } from './camera'

/** Reads the code from a photo. */
export async function scanPhoto(onlyQrCodes: boolean) {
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
