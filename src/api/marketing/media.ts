import dayjs, { type ConfigType } from 'dayjs'
import { get, post } from '@/api/operation'

const base = 'api/customer/app/v1/media-publishing'

export const platforms = ['抖音', '快手', '微信视频号']

/** Credentials are taken for this month and for the last. */
export const isOpenMonth = (yearMonth: string, today?: ConfigType) =>
  [0, 1].some(back => dayjs(today).subtract(back, 'month').format('YYYY-MM') === yearMonth)

export interface PublishingRecord {
  id: number
  submitTime?: string
  imageUrlList?: string[]
  publishCount: number
  playTotalCount: number
}

export interface MediaConfig {
  platform?: string
  mediaName?: string
  /** The screenshots' addresses, joined by commas. */
  uploadUrl?: string
}

export interface CredentialItem {
  certificateSort: number
  certificateName: string
  publishYearMonth: string
  playCount: number | string
  imageUrl?: string
}

export const queryPublishingList = get<{ yearMonth: string }, PublishingRecord | undefined>(
  `${base}/list-app`,
)
export const getDetail = get<{ id: number | string }, { imageUrl: string[]; detailList: CredentialItem[] }>(
  `${base}/detail`,
)

/** `uploadUrlFlag` is "0" while the settings are incomplete. */
export const getFlag = get<void, MediaConfig & { uploadUrlFlag: string }>(`${base}/personal-config-flag`)
/** Its month has no leading zero. */
export const configSave = post<MediaConfig & { yearMonth: string }>(`${base}/personal-config`)

export const getRecognition = post<
  { uploadUrl: string[]; uploadTime: string },
  { name: string; publishTime: string; playCount: number }[]
>(`${base}/ai-recognition`, { neverAsks: true })

/** With an `id` it replaces that record. */
export const getCredential = post<{
  yearMonth: string
  certificateListInfo: CredentialItem[]
  imageUrl: string[]
  id?: number | string
}>(`${base}/upload-credential`)
