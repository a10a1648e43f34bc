import { setTimeout } from 'node:timers/promises'
import dayjs from 'dayjs'
import { checkSound, checkSoundQuality, getConfirmorInfo, type VoiceStep } from '@/api/marketing/visits'
import { now, timeText } from '@server/core/clock'
import { nameOf } from '@server/core/people'
import { serve } from '@server/core/serve'
import { readableVisit, type VisitMarket } from './visits/visits'

const topics: Record<string, RegExp> = {
  产品问题: /车|电|续航|故障|质量/,
  服务问题: /服务|维修|保养|配件/,
  商务问题: /价|金融|合同|交付/,
}

/** Judges whether a voice is about something that the company can handle. */
export function judgeTopic(text: string) {
  const voiceTypeDesc = Object.keys(topics).find(topic => topics[topic].test(text))
  return voiceTypeDesc
    ? { flag: true, voiceTypeDesc, message: '' }
    : { flag: false, voiceTypeDesc: '无效声音', message: '声音原文未涉及产品、服务或商务问题，请修改后重试' }
}

const shortestVoice = 20

/** Judges a voice like `judgeTopic`, and refuses also one that is too short. */
export function judgeTopicAndLength(text: string) {
  const verdict = judgeTopic(text)
  const message = `描述过于简单，请补充时间、车辆和具体现象（不少于${shortestVoice}字）`
  return verdict.flag && text.trim().length < shortestVoice ? { ...verdict, flag: false, message } : verdict
}

const qualityCheckMilliseconds = 2000

/** The steps by which a voice is handled, each with its hours since the end of the visit. */
const handling: [hours: number, nodeName: string, creator: string, content: string][] = [
  [2, '客服受理', '客户服务中心', '已受理，转交责任部门处理'],
  [24, '责任部门处理', '质量改进部', '已联系客户，并给出处理方案'],
  [72, '回访关闭', '客户服务中心', '客户认可处理结果'],
]

/** Serves what visits do with a customer's voice: a complaint, wish or praise that the visitor writes down. */
export function serveVoices(market: VisitMarket) {
  const { audience } = market

  serve(checkSound, audience, ({ visitContent }) => judgeTopic(visitContent))

  serve(checkSoundQuality, audience, async ({ visitContent }) => {
    if (judgeTopic(visitContent).flag) await setTimeout(qualityCheckMilliseconds)
    return judgeTopicAndLength(visitContent)
  })

  /** How far the company has come with handling a voice. */
  serve(getConfirmorInfo, audience, ({ id }, { member }) => {
    const { soundTime, memberId, visitContent = '' } = readableVisit(market, id, member)
    if (!soundTime) return
    const data = [[0, '提交客户声音', nameOf(memberId), visitContent] as const, ...handling]
      .filter(([hours]) => !dayjs(soundTime).add(hours, 'hour').isAfter(now()))
      .map(([hours, nodeName, creator, content], index): VoiceStep => {
        const createTime = timeText(dayjs(soundTime).add(hours, 'hour'))
        return { id: index + 1, nodeName, creator, createTime, content }
      })
    return JSON.stringify({ data })
  })
}
