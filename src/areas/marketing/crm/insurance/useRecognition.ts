import {
  isValidBdsDate,
  operateLicenses,
  queryTransportInfo,
  queryVehicleInfo,
  type OperateLicense,
} from '@/api/marketing/insurance'
import { isTooLarge, messageOf, refusalOf, tooLargeTexts } from '@/api/operation'
import { choosePictures } from '@/device/camera'
import { useUploads } from '@/kit/form/useUploads'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import {
  blankCard,
  isFree,
  takeCertificate,
  takeDrivingLicence,
  type Card,
  type PictureField,
  type Sheet,
} from './truckCards'

const readers = {
  bdsAttachments: {
    read: async (url: string) => (await queryTransportInfo({ uploadUrlList: [url] }))[0] ?? {},
    failure: '运输证信息识别失败',
  },
  driverAttachments: {
    read: async (url: string) => (await queryVehicleInfo({ url })).frontInfo ?? {},
    failure: '车架号信息查询失败',
  },
}
const long = { duration: 3000 }

/** Fills the cards from their pictures. */
export function useRecognition(sheet: Sheet, leftVins: () => string[]) {
  const { loading, after } = usePage()
  const { uploading } = useUploads()

  async function fill(card: Card, field: PictureField) {
    const [{ url }] = card[field]
    const reading = await loading('识别中...', () => readers[field].read(url))
    if (!sheet.forms.includes(card) || card[field][0]?.url !== url) return
    if (field === 'bdsAttachments' && card.operateLicense === operateLicenses.no)
      return void (card[field] = [])

    const { vin } = reading
    if (vin && sheet.forms.some(other => other !== card && other.truckVin === vin)) {
      card[field] = []
      return toast('该车架号已存在')
    }
    if (field === 'bdsAttachments') {
      takeCertificate(card, reading)
      if (card.bdsStartDate && !isValidBdsDate(card.bdsStartDate))
        after(1600, () => toast('识别的北斗入网时间格式不正确，请点击入网时间手动修改', long))
    } else if (!takeDrivingLicence(card, reading)) toast('行驶证与运输证车牌号不一致')
    if (vin && !leftVins().includes(vin)) toast(`识别的车架号【${vin}】不在入网车架号列表中，请检查`, long)
  }

  const recognise = (card: Card, field: PictureField) =>
    uploading(
      fill(card, field).catch(
        error => refusalOf(error) || error.hasSignedOut || toast(readers[field].failure),
      ),
    )

  /** Chooses several pictures. Each goes to an empty card, or to a new one. */
  async function chooseBatch(operateLicense: OperateLicense) {
    const { files } = await choosePictures({ limit: 10 }).catch(error => {
      toast(messageOf(error))
      return { files: [] }
    })
    if (!files.length) return
    if (files.some(isTooLarge)) return toast(tooLargeTexts[0])
    const field = operateLicense === operateLicenses.yes ? 'bdsAttachments' : 'driverAttachments'
    const takes = (card: Card) => card.operateLicense === operateLicense && isFree(card, field)
    for (const file of files) {
      if (!sheet.forms.some(takes)) sheet.forms.push(blankCard(operateLicense))
      sheet.forms.find(takes)!.chosen[field] = [file]
    }
    toast(`已选择${files.length}张图片，正在识别...`)
  }

  return { recognise, chooseBatch }
}
