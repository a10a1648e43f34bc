import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import library from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { choosePictures } from './camera'

prepareZXingModule({ overrides: { locateFile: () => library } })

/** Reads the code from a photo. */
export async function scanPhoto(onlyQrCodes: boolean) {
  const { files } = await choosePictures({ sources: ['camera'] })
  if (!files.length) return ''
  const [code] = await readBarcodes(files[0], { formats: onlyQrCodes ? ['QRCode'] : [] })
  if (!code) throw new Error('未识别到条码')
  return code.text
}
