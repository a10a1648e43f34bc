/*
 * Turns the payload of a custom message into one `Display` record, whose `kind` tells which other
 * fields exist. `displayOf` tests the plain words in `data` first, then the button mark in
 * `extension`, and only then reads `data` as the JSON of a call. Call signals get their wording
 * from `callText`. Whatever matches nothing ends as `notSupport`, so a caller always has something
 * to show.
 */
import { clamp } from 'es-toolkit'
import type { MessageOf } from '@/device/chat'
import { formateTime } from '@/utils/format'
import { isEmpty } from '@/utils/form'
import { readRecord } from '@/utils/json'
import { yuan } from '@/utils/money'

type Fields = Record<string, unknown>

/** The parts of a custom message that show, by its kind. */
type Display =
  | { kind: 'order'; title: unknown; imageUrl: unknown; description: string; price: string }
  | { kind: 'consultion'; title: unknown; item: Fields[]; description: unknown }
  | { kind: 'evaluation'; title: string; score: number; comment: unknown }
  /** `path` leads to a page of the app. */
  | { kind: 'korveltruck_custom'; title: string; path: string }
  | { kind: 'group_create' | 'groupCalling' | 'c2cCalling' | 'notSupport'; text: string }

/**
 * Arrays and null are also of type 'object', so both are ruled out before fields are read.
 */
const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const mostStars = 10
/** The `businessID` of the messages that calls leave in a chat. */
const calls = 1

const switched: Record<string, string> = { switchToAudio: '切换语音通话', switchToVideo: '切换视频通话' }

/**
 * `data` is JSON text inside the parsed signal and is read a second time here. An unknown action
 * type gives ''.
 */
function callText({ actionType, groupID, data }: Fields) {
  const { call_end: seconds, data: command } = readRecord(data)
  const change = isRecord(command) ? switched[String(command.cmd)] : undefined
  switch (actionType) {
    case 1:
      // This comes before the duration, so a group call that carries `call_end` still reads as
      // ended.
      if (groupID) return '结束群聊'
      // Zero is a valid length and shows as 00:00, so a plain truth test would not do.
      if (typeof seconds === 'number' && seconds >= 0) return `通话时长：${formateTime(seconds)}`
      return change ?? '发起通话'
    case 2:
      return '取消通话'
    case 3:
      return change ?? '已接听'
    case 4:
      return '拒绝通话'
    case 5:
      return change ?? '无应答'
    default:
      return ''
  }
}

/** The price of an order. Some senders write it in words. An empty one, as for a repair, doesn't show. */
const priceText = (price: unknown) =>
  isEmpty(price) ? '' : Number.isNaN(Number(price)) ? `¥${price}` : yuan(Number(price))

export function displayOf({ payload, conversationType }: MessageOf<'TIMCustomElem'>): Display {
  const { data, description, extension } = payload
  const more = readRecord(extension)
  if (data === 'order') {
    // The default covers only a missing price, which then shows as ¥0.00.
    const { title, imageUrl, price = 0 } = more
    return { kind: 'order', title, imageUrl, description, price: priceText(price) }
  }
  if (data === 'consultion') {
    // A sender may put anything in `item`: 1000000 gives an empty list, and a null among the lines
    // is dropped.
    const item = Array.isArray(more.item) ? more.item.filter(isRecord) : []
    return { kind: 'consultion', title: more.title, item, description: more.description }
  }
  if (data === 'evaluation') {
    // Text that is no number becomes NaN and then 0, 4.7 becomes 4, and 1e12 stops at 10.
    const score = clamp(Math.floor(Number(more.score)) || 0, 0, mostStars)
    return { kind: 'evaluation', title: description, score, comment: more.comment }
  }
  if (data === 'group_create') return { kind: 'group_create', text: extension }
  if (more.extType === 'Button') {
    const path = typeof more.imageUrl === 'string' ? more.imageUrl : ''
    return { kind: 'korveltruck_custom', title: data ?? '', path }
  }
  const signal = readRecord(data)
  // The comparison is strict, so a `businessID` of "1" is not taken for a call.
  if (signal.businessID === calls) {
    if (conversationType === 'GROUP') return { kind: 'groupCalling', text: callText(signal) }
    if (conversationType === 'C2C') return { kind: 'c2cCalling', text: callText(signal) }
  }
  return { kind: 'notSupport', text: '[自定义消息]' }
}
