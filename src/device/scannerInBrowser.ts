import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import library from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { say } from '@/runtime/say'
import { choosePictures } from './camera'

/** Lets the library load with the next photo. After a failure it must be called again, or the library keeps the failure. */
const prepare = () =>
  prepareZXingModule({ overrides: { locateFile: () => library }, equalityFn: () => false })
prepare()

export async function scanPhoto(onlyQrCodes: boolean) {
  const { files } = await choosePictures({ sources: ['camera'] })
  if (!files.length) return ''
  const [code] = await readBarcodes(files[0], { formats: onlyQrCodes ? ['QRCode'] : [] }).catch(cause => {
    prepare()
    throw new Error(say('扫码失败，请稍后重试', 'The scan failed. Please try again later.'), { cause })
  })
  if (!code) throw new Error(say('未识别到条码', 'There is no code in the picture'))
  return code.text
}
