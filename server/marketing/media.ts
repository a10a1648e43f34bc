/*
 * Keeps each salesperson's monthly proof of the videos he has published, along with his account on
 * a video platform. The account has to be set up first, because submitting a month is refused
 * without it. Screenshots can be read beforehand to suggest names, dates and play counts; the
 * submitted list is then checked and stored as one record per member and month. Lists and details
 * are read back from the caller's own records only.
 */
import { pick, range, sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import * as api from '@/api/marketing/media'
import { cast } from '@server/core/cast'
import { inMonths, now, nowText } from '@server/core/clock'
import { collection } from '@server/core/database'
import { demoPhoto, requireFile } from '@server/core/files'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { demoPictures } from '@server/core/samples'
import { serve, type Call } from '@server/core/serve'

/**
 * One member's submission for one month; submitting refuses a second one for the same month.
 */
interface Publishing {
  memberId: number
  yearMonth: string
  submitTime: string
  imageUrl: string[]
  detailList: api.CredentialItem[]
}

/**
 * Names used both for the demo records and for the demo screenshots that can be recognised.
 */
const videos = ['换电只要五分钟', '港口短倒一天实录', '电动重卡算笔账', '交车仪式现场']

/** Demo records, without one for last month, which is still to be done. */
export const records = collection<Publishing>('mediaPublishings', () =>
  range(2, 8).map(back => ({
    id: back,
    memberId: cast.salesperson.memberId,
    yearMonth: inMonths(-back),
    submitTime: `${inMonths(1 - back)}-03 10:20:00`,
    imageUrl: videos.slice(back % 3).map(demoPhoto),
    detailList: videos.slice(back % 3).map((certificateName, nth) => ({
      certificateSort: nth,
      certificateName,
      publishYearMonth: `${inMonths(-back)}-1${nth}`,
      playCount: 860 * back + 1_370 * nth,
    })),
  })),
)
const mine = visible(records, '发布记录', (record, { member }) => record.memberId === member.id)
const recordOf = (yearMonth: string, call: Call) =>
  mine(call)
    .all(one => one.yearMonth === yearMonth)
    .at(0)

const configs = collection<api.MediaConfig & { memberId: number }>('mediaConfigs')
const configOf = ({ member }: Call) => configs.where('memberId', member.id).at(0)

/** The caller's account on a video platform. */
serve(api.getFlag, salesForce, (_, call) => {
  // Without a stored account the first platform is preselected and the flag is '0'.
  const { platform = api.platforms[0], mediaName, uploadUrl } = configOf(call) ?? {}
  return { platform, mediaName, uploadUrl, uploadUrlFlag: uploadUrl ? '1' : '0' }
})

serve(api.configSave, salesForce, ({ platform = '', mediaName, uploadUrl }, call) => {
  refuseUnless(api.platforms.includes(platform), '请选择自媒体平台')
  refuseUnless(mediaName?.trim(), '请输入自媒体名字')
  refuseUnless(uploadUrl, '请上传凭证')
  // Several files come as one text joined by commas, and each of them is checked.
  uploadUrl.split(',').forEach(requireFile)
  configs.upsert(configOf(call), { memberId: call.member.id, platform, mediaName, uploadUrl })
})

serve(api.queryPublishingList, salesForce, ({ yearMonth }, call) => {
  const record = recordOf(yearMonth, call)
  return (
    record && {
      id: record.id,
      submitTime: record.submitTime,
      imageUrlList: record.imageUrl,
      publishCount: record.detailList.length,
      playTotalCount: sumBy(record.detailList, one => Number(one.playCount)),
    }
  )
})

serve(api.getDetail, salesForce, ({ id }, call) => pick(mine(call).need(id), ['imageUrl', 'detailList']))

/**
 * Each picture stands for a name, a date last month and a play count, as text: the second has 2400
 * + 930 = 3330 plays.
 */
const readScreenshot = demoPictures('视频截图', () =>
  videos.map((name, nth) => [name, `${inMonths(-1)}-1${nth}`, String(2_400 + nth * 930)]),
)

serve(api.getRecognition, salesForce, ({ uploadUrl }) =>
  uploadUrl.flatMap(url => {
    // The defaults keep a screenshot that can't be read from throwing at `slice` below.
    const [name, publishTime = '', playCount] = readScreenshot(url) ?? []
    const isOpen = api.isOpenMonth(publishTime.slice(0, 7), now())
    // Within flatMap an empty list drops the screenshot, so only videos from a month that is still
    // open are suggested.
    return isOpen ? { name, publishTime, playCount: Number(playCount) || 0 } : []
  }),
)

/** Stores which videos the caller has published in a month, with screenshots as proof. */
serve(api.getCredential, salesForce, ({ id, yearMonth, imageUrl, certificateListInfo: detailList }, call) => {
  refuseUnless(api.isOpenMonth(yearMonth, now()), '只能上传当前月或上个月的凭证')
  refuseUnless(configOf(call), '自媒体设置未完善')
  refuseUnless(imageUrl.length, '请上传凭证截图')
  imageUrl.forEach(requireFile)
  refuseUnless(detailList.length, '请至少填写一条凭证')
  for (const { certificateSort, certificateName, publishYearMonth, playCount } of detailList) {
    // `certificateSort` counts from 0, so the message adds 1: sort 0 is called 凭证1.
    refuseUnless(certificateName.trim() && publishYearMonth.trim(), `凭证${certificateSort + 1}的信息不完整`)
    // Only digits pass: 12 and '12' do, while 1.5, -1 and a blank are refused.
    refuseUnless(/^\d+$/.test(String(playCount)), `凭证${certificateSort + 1}的播放量应为整数`)
  }
  const before = recordOf(yearMonth, call)
  // The id sent must match what is stored for the month. With no record and no id, both sides are
  // undefined and a new one is made. If record 5 exists, only id 5 passes; leaving it out, or
  // naming a record the month doesn't have, is refused.
  refuseUnless(before?.id === (id ? Number(id) : undefined), before ? '该月已提交过凭证' : '发布记录不存在')
  const record = { memberId: call.member.id, yearMonth, submitTime: nowText(), imageUrl, detailList }
  records.upsert(before, record)
})
