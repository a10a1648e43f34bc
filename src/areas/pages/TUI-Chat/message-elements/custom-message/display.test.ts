/*
 * Checks how the raw fields of a custom chat message turn into the record that a screen can draw.
 * The first table covers orders, consultations, evaluations, new groups and app pages, with broken
 * or extreme `extension` text among them. The second covers call signals, whose text depends on
 * the action type and on a second layer of JSON. Both pass through `read`, which assumes a C2C
 * conversation unless a case names another.
 */
import { expect, test } from 'vitest'
import type { ConversationType, Payloads } from '@/device/chat'
import { displayOf } from './display'

/**
 * The cast lets a case leave out fields, so `description` and `extension` may reach `displayOf` as
 * undefined.
 */
const read = (payload: Partial<Payloads['TIMCustomElem']>, conversationType: ConversationType = 'C2C') =>
  displayOf({ payload, conversationType } as Parameters<typeof displayOf>[0])

test.each<[string, Parameters<typeof read>[0], object]>([
  [
    'an order',
    { data: 'order', description: '10 台', extension: '{"title":"订单","imageUrl":"a.png","price":3860000}' },
    { kind: 'order', title: '订单', imageUrl: 'a.png', description: '10 台', price: '¥3,860,000.00' },
  ],
  [
    'an order whose price is told in words',
    { data: 'order', extension: '{"price":"面议"}' },
    { kind: 'order', price: '¥面议' },
  ],
  [
    'an order without fields',
    { data: 'order', description: '', extension: '{' },
    { kind: 'order', title: undefined, imageUrl: undefined, description: '', price: '¥0.00' },
  ],
  [
    'a consultation',
    { data: 'consultion', extension: '{"title":"请选择","item":[{"key":"保养"},null],"description":"谢谢"}' },
    { kind: 'consultion', title: '请选择', item: [{ key: '保养' }], description: '谢谢' },
  ],
  [
    'a consultation with a million lines',
    { data: 'consultion', extension: '{"item":1000000}' },
    { kind: 'consultion', title: undefined, item: [], description: undefined },
  ],
  [
    'an evaluation',
    { data: 'evaluation', description: '评价', extension: '{"score":4,"comment":"好"}' },
    { kind: 'evaluation', title: '评价', score: 4, comment: '好' },
  ],
  [
    'an evaluation with a huge score',
    { data: 'evaluation', description: '', extension: '{"score":1e12}' },
    { kind: 'evaluation', title: '', score: 10, comment: undefined },
  ],
  ['a new group', { data: 'group_create', extension: '建群' }, { kind: 'group_create', text: '建群' }],
  [
    'a page of the app',
    { data: '请查看', extension: '{"extType":"Button","imageUrl":"/pages/index"}' },
    { kind: 'korveltruck_custom', title: '请查看', path: '/pages/index' },
  ],
  [
    'a card without a page',
    { extension: '{"extType":"Button","imageUrl":""}' },
    { kind: 'korveltruck_custom', title: '', path: '' },
  ],
  ['no record', { data: 'null', extension: '[1]' }, { kind: 'notSupport', text: '[自定义消息]' }],
  ['nothing', {}, { kind: 'notSupport', text: '[自定义消息]' }],
])('reads %s', (_, payload, display) => {
  // `toEqual` treats a missing key like an undefined one, so the order priced in words needs to
  // list neither title nor image.
  expect(read(payload)).toEqual(display)
})

/**
 * A signal holds its own `data` as JSON text, so this content is stringified here and again with
 * the whole signal.
 */
const inner = (content: object) => ({ data: JSON.stringify(content) })
const toVideo = inner({ data: { cmd: 'switchToVideo' } })

// Some cases pin which check wins: `groupID` beats a `call_end` of 9, and a `call_end` of 0 still
// counts as a duration.
test.each<[object, string]>([
  [{ actionType: 1, ...inner({ call_end: 0 }) }, '通话时长：00:00'],
  [{ actionType: 1, groupID: 'g', ...inner({ call_end: 9 }) }, '结束群聊'],
  [{ actionType: 1, ...inner({ data: { cmd: 'switchToAudio' } }) }, '切换语音通话'],
  [{ actionType: 1, data: 'null' }, '发起通话'],
  [{ actionType: 2 }, '取消通话'],
  [{ actionType: 3, ...toVideo }, '切换视频通话'],
  [{ actionType: 3 }, '已接听'],
  [{ actionType: 4 }, '拒绝通话'],
  [{ actionType: 5, ...toVideo }, '切换视频通话'],
  [{ actionType: 5, ...inner({ data: 7 }) }, '无应答'],
  [{ actionType: 6 }, ''],
])('reads the call %j as %s', (signal, text) => {
  const data = JSON.stringify({ businessID: 1, ...signal })
  expect(read({ data })).toEqual({ kind: 'c2cCalling', text })
  expect(read({ data }, 'GROUP')).toEqual({ kind: 'groupCalling', text })
  // The same signal outside C2C and GROUP falls through to the placeholder, so only its kind is
  // compared.
  expect(read({ data }, '@TIM#SYSTEM')).toMatchObject({ kind: 'notSupport' })
})
