import { round } from 'es-toolkit'
import {
  getGpxInfo,
  type ConditionRecord,
  type GpxRouteInfo,
  type TruckTypeRecord,
} from '@/api/marketing/energyCalculation'
import { messageOf } from '@/api/operation'
import { FILE_HOST_URL } from '@/config'
import { handOver } from '@/kit/page/handOver'
import { currentLanguage, t } from '@/locale'
import en from '@/locale/sceneEnergy/en'
import zh from '@/locale/sceneEnergy/zh-Hans'
import { inSight } from '@/runtime/popups'
import { usePage } from '@/runtime/usePage'
import { isEmpty } from '@/utils/form'

const texts = { 'zh-Hans': zh, en }
export type EnergyText = keyof typeof zh
export const say = (key: EnergyText) => texts[currentLanguage()][key]

const prompts = { input: 'inputTip', change: 'chooseTip', upload: 'uploadTip', set: 'setTip' } as const
export type PromptKind = keyof typeof prompts
export const getPlaceHolderText = (label: EnergyText, kind: PromptKind = 'input') =>
  say(prompts[kind]) + say(label)

/** The prompt in a field beside its label. In English, where labels are long, it is only the verb. */
export const hintBeside = (label: EnergyText, kind: PromptKind = 'input') =>
  currentLanguage() === 'en' ? say(prompts[kind]).replace(': ', '') : getPlaceHolderText(label, kind)

/** A label that stands before a value. */
export const withColon = (label: EnergyText) => say(label) + say('colon')

/** The message for an empty field, by its label. */
export const missing = (label: EnergyText) => say(label) + say('required')

export const hostedPicture = (name: string) => `${FILE_HOST_URL}shop_app/static/energyCalculation/${name}.png`

/** The condition and the truck that the history hands to the page that it opens. */
export const historyData = handOver<{
  condition: ConditionRecord
  truckType?: Pick<TruckTypeRecord, 'modelId'>
}>('ec-historyData')

export const formatNum = (value?: number | string | null, decimals = 2) =>
  typeof value === 'number' ? round(value, decimals) : value || '--'
/** A figure with its unit, or "--". */
export const measured = (value: number | null | undefined, unit: string, decimals?: number) =>
  isEmpty(value) ? formatNum() : `${formatNum(value, decimals)} ${unit}`
const transformNum = (value: unknown) => (typeof value === 'number' ? round(value, 2) : 0)
export const transfomNumList = (list?: unknown[] | null) => (list ?? []).map(transformNum)
export const transfomKmList = (metres?: unknown[] | null) =>
  (metres ?? []).map(value => (typeof value === 'number' ? Math.round(value / 10) / 100 : 0))

export async function readTrack(gpxFilePath: string): Promise<GpxRouteInfo> {
  const answer = await getGpxInfo({ gpxFilePath })
  return typeof answer === 'string' ? JSON.parse(answer) : answer
}

/** Tells what is wrong in a dialog, as all calculation pages do. */
export function useErrorTip() {
  const { modal } = usePage()
  const tell = (content: string) => modal({ title: t('common.tip'), content, showCancel: false })
  /** Without a text, no dialog shows. */
  const showErrorTip = (content: string) => void (content && tell(content))
  const showFirstError = () =>
    inSight('.row [role=alert]')[0]?.scrollIntoView?.({ block: 'center', behavior: 'smooth' })
  return {
    showErrorTip,
    /** For a submission's `checks`: tells a complaint, if there is one, and returns whether there is none. */
    passes(complaint?: string | false) {
      if (complaint) void tell(complaint).then(showFirstError)
      return !complaint
    },
    /** For a submission's `failed`. */
    tellFailure: (otherwise: EnergyText) => (error: unknown) =>
      showErrorTip(messageOf(error, say(otherwise))),
  }
}
