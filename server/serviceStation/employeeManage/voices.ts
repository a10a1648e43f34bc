/*
 * Stores what customers said on visits and plays the service that judges and handles it. A voice
 * belongs to one customer visit, and the two share a workId: adding a voice inserts the record and
 * then writes its number into the matter. Members list and open only their own voices. Type,
 * quality and progress are computed on request from the text and the time of entry, so none of
 * them is stored.
 */
import dayjs from 'dayjs'
import { homeStations } from '@/api/audience'
import * as api from '@/api/serviceStation/employeeManage'
import { now, nowText, timeText } from '@server/core/clock'
import { collection } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { matters, myMatters, type Matter } from './records'

type Voice = api.CustomerSoundRecord & { memberId: number }

/** The fields of a voice that come from the visit on which it was heard. */
const fieldsOfVisit = ({ memberId, extCode1, extCode2, extCode4 }: Matter, workId: string) => ({
  memberId,
  workId,
  linkBusiNo: workId,
  customerName: extCode1,
  contactPerson: extCode2,
  contactPhone: extCode4,
  creatorName: nameOf(memberId),
})

const problem = 5
/**
 * The demo voices take these in turn, so the fourth is a problem again. Only problems ask for
 * help.
 */
const examples: [type: number, text: string][] = [
  [problem, '两台电动牵引车重载爬坡时出现高压报警，车辆限速，客户希望本周内查明原因。'],
  [4, '客户明年一季度计划采购五台电动牵引车用于港区短倒，预算已经批复。'],
  [3, '客户建议驾驶室增加卧铺加热，冬季夜间等货时间长，同类车型已有该配置。'],
]

/**
 * Made from the demo matters that have a workId, and keeps that number, so both sides agree from
 * the start.
 */
export const voices = collection<Voice>('customerVoices', () =>
  matters
    .demo(one => one.workId !== '')
    .map((matter, index) => {
      const [soundType, visitContent] = examples[index % examples.length]
      return {
        ...fieldsOfVisit(matter, matter.workId),
        soundType,
        visitContent,
        productType: 2,
        needHelp: Number(soundType === problem),
        soundAttachmentUrls: [demoPhoto('客户现场')],
        feedbackTime: matter.planEndTime,
      }
    }),
)
const mine = visible(voices, '客户声音', (voice, { member }) => voice.memberId === member.id)
/**
 * Looks only among the caller's voices, by workId instead of the record's id.
 */
const voiceWith = (workId: string, call: Call) => mine(call).need(one => one.workId === workId)

serve(
  api.addCustomerSound,
  homeStations,
  ({ id, soundType, productType, needHelp, visitContent, soundAttachmentUrls }, call) => {
    const matter = myMatters(call).need(id)
    refuseUnless(api.isVisit(matter), '只有客户拜访可以录入客户声音')
    // A filled workId marks a visit that has its voice, which limits each visit to one.
    refuseUnless(!matter.workId, '该拜访已录入客户声音')
    refuseUnless(visitContent.trim(), '请输入声音原文')
    // The types arrive as text and are stored as numbers: '5' becomes 5, while an empty text gives
    // 0 and so falls back to ''.
    const { workId } = voices.insert({
      ...fieldsOfVisit(matter, orderNumber('VOC')),
      needHelp,
      visitContent,
      soundAttachmentUrls,
      soundType: Number(soundType) || '',
      productType: Number(productType) || '',
      feedbackTime: nowText(),
    })
    // Without this link the visit would accept a second voice.
    matters.update(matter.id, { workId })
    return workId
  },
)

serve(api.getCustomerSoundList, homeStations, ({ startDate, endDate, customerName, ...page }, call) => {
  // An empty bound is replaced by the day itself, which makes that side of the comparison true.
  // Both bounds are inclusive.
  const isInRange = (day: string) => day >= (startDate || day) && day <= (endDate || day)
  const found = mine(call).all(
    one => isInRange(one.feedbackTime.slice(0, 10)) && finds(customerName, one.customerName),
  )
  return pageOf(found.sort(latestBy('feedbackTime')), page)
})
serve(api.getCustomerSoundDetail, homeStations, ({ workId }, call) => voiceWith(workId, call))

// The rest of this file plays the voice service, which finds a voice's type by its words, and handles it step by step.

const typeWords = {
  问题类: /故障|报警|异响|问题|渗漏/,
  交付周期类: /交付|交车|延期/,
  商业机会类: /采购|购买|增购/,
  需求建议类: /建议|希望/,
  评价反馈类: /满意|评价|态度/,
}
/**
 * The first matching type wins, so the order of typeWords is a ranking. The first demo text has
 * both 报警 and 希望 and counts as 问题类, not as 需求建议类.
 */
const typeOf = (text: string) => Object.entries(typeWords).find(([, words]) => words.test(text))?.[0]
/**
 * The type is told whatever the flag says, and the advice only when the text fails.
 */
const verdict = (text: string, flag: boolean, advice: string) => ({
  data: { flag, voiceTypeDesc: typeOf(text) ?? '未识别', message: flag ? '' : advice },
})

serve(api.checkSound, homeStations, ({ visitContent: text }) =>
  verdict(text, Boolean(typeOf(text)), '内容不像客户声音，请写明客户的问题、建议或需求。'),
)
// Spaces at the ends don't count: 19 characters get the advice, 20 pass.
serve(api.checkSoundQuality, homeStations, ({ visitContent: text }) =>
  verdict(text, text.trim().length >= 20, '描述不够具体，请补充车型、场景和客户诉求。'),
)

serve(api.getConfirmorInfo, homeStations, ({ workId }, call) => {
  const { feedbackTime, creatorName, visitContent } = voiceWith(workId, call)
  const handling: [hours: number, nodeName: string, creator: string, content: string][] = [
    [0, '声音提交', creatorName, visitContent],
    [2, '声音受理', '客户声音中心', '已受理，转交责任部门'],
    [48, '处理完成', '质量部', '已联系客户并给出处理方案'],
  ]
  // Shows the stages whose hours have gone by since the entry. After 5 hours these are the first
  // two, after 48 all three. diff drops fractions, so the second stage appears at two full hours.
  const data = handling
    .filter(([hours]) => dayjs(now()).diff(feedbackTime, 'hour') >= hours)
    .map(([hours, nodeName, creator, content], id): api.SoundProgressNode => ({
      id,
      nodeName,
      creator,
      content,
      createTime: timeText(dayjs(feedbackTime).add(hours, 'hour')),
    }))
  // The inner data is JSON text, which the reader has to parse separately.
  return { data: JSON.stringify({ data }) }
})
