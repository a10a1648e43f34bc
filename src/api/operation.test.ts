import { expect, onTestFinished, test } from 'vitest'
import { intercept } from '@server/testing'
import { get, messageOf, type Page } from './operation'

const loose = { anyWrapping: true, login: false } as const
const read = {
  list: Object.assign(get<void, number[]>('list', loose), { lists: [''] }),
  page: Object.assign(get<void, Page<number>>('page', loose), { lists: ['list'] }),
  record: get<void, { name: string } | undefined>('record', loose),
  number: get<void, number>('number', loose),
}

const [rows, page, record] = [[1, 2], { list: [1, 2], total: 5 }, { name: 'a' }]
test.each<[keyof typeof read, unknown, unknown]>([
  ['list', rows, rows],
  ['list', { code: 1, data: rows }, rows],
  ['list', { list: rows }, rows],
  ['list', { code: 1, data: { deptList: rows } }, rows],
  ['list', {}, []],
  ['page', page, page],
  ['page', { data: page }, page],
  ['page', { data: rows, total: 5 }, page],
  ['page', rows, { ...page, total: 2 }],
  ['page', { total: 0 }, { list: [], total: 0 }],
  ['record', record, record],
  ['record', { code: 7, data: record }, record],
  ['record', { data: [record] }, record],
  ['record', undefined, undefined],
  ['record', { code: 200, message: '成功', causeMessage: '' }, undefined],
  ['number', { data: 0 }, 0],
  ['number', 3, 3],
])('finds a %s in %j', async (kind, answer, expected) => {
  intercept(() => new Response(JSON.stringify(answer)))
  expect(await read[kind]()).toEqual(expected)
})

test.each([
  ['提交失败', '提交失败：没有收到答复'],
  ['操作失败，请稍后再试！', '操作失败：没有收到答复'],
  ['网络异常，请稍后再试', '网络异常，请稍后再试'],
  ['It could not be saved. Please try again later.', 'It could not be saved: no answer came', 'en'],
  ['The network timed out', 'The network timed out', 'en'],
])('says that a write got no answer where a page has the text %s', (text, told, language = '') => {
  document.documentElement.lang = language
  onTestFinished(() => void (document.documentElement.lang = ''))
  expect(messageOf({ lacksAnswer: true }, text)).toBe(told)
})
