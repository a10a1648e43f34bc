import { visitTypes, type CustomerVoice, type VisitRecord } from '@/api/visits'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'

const numbered = (...texts: string[]) => texts.map((dicValue, index) => ({ dicCode: index + 1, dicValue }))

export const products = numbered('燃油牵引车', '轻卡', '纯电动牵引车')
export const voiceTypes = numbered('交付周期类', '评价反馈类', '需求建议类', '商业机会类', '问题类')

export const voiceChecks = ({
  filled,
  productBigType,
  voiceType,
  askHelp,
  content,
}: CustomerVoice): Check[] =>
  filled === 1
    ? [
        [!productBigType, '请选择产品大类'],
        [!voiceType, '请选择声音类别'],
        [askHelp !== 0 && askHelp !== 1, '请选择是否求助'],
        [isEmpty(content), '请输入声音原文'],
      ]
    : [[filled !== 0, '请选择是否补录']]

type Talk = Pick<VisitRecord, 'visitType' | 'visitContent' | 'visitedRemark'>

/** Copies the talk's notes into a voice that is recorded now, and back if it is put off. No text is overwritten. */
export function changeCustomerSound(visit: Talk, voice: CustomerVoice, filled: unknown) {
  const talk = visit.visitType === visitTypes.phone ? 'visitedRemark' : 'visitContent'
  if (filled === 1) voice.content ||= visit[talk]
  else visit[talk] ||= voice.content ?? ''
}
