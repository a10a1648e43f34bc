/*
 * Checks the rows that keep a note as JSON text in the record: a text with its photos, or a list
 * of such entries. `mountNote` mounts a row on a reactive record, and the tests compare the parsed
 * JSON after typing, choosing, deleting or loading again.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { mountPage } from '@/testing/page'
import FormInputNew from './FormInputNew.vue'

const deepActivityDictList = [{ dicType: 'deepActivity', dicCode: '3', dicValue: '家访' }]
const photo = { url: 'https://files/1.jpg', fileName: '未命名' }

async function mountNote(key: string, text?: string) {
  const record = reactive<Record<string, any>>({ canModify: true, [key]: text })
  const item = { key, name: '关怀', placeholder: '请输入' }
  const page = await mountPage(
    defineComponent(() => () => h(FormInputNew, { item, valueItem: record, deepActivityDictList })),
  )
  // `held` parses what the record has at that moment. It throws while nothing readable is stored,
  // so call it only after an input.
  return { page, record, held: () => JSON.parse(record[key]) }
}

// The second column is the photos that survive the first input. Unreadable text, a list and a null
// `imgList` all count as no photos, and only the last note keeps its own.
test.each([
  [undefined, []],
  ['not JSON', []],
  ['["a list"]', []],
  ['{"text":"探望","imgList":null}', []],
  [JSON.stringify({ text: '探望', imgList: [photo] }), [photo]],
])('a note stored as %s stays so until somebody types', async (text, imgList) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { page, record, held } = await mountNote('careRecord', text)
  // Mounting alone must not rewrite the stored text, not even one that can't be read.
  expect(record.careRecord).toBe(text)
  await page.get('textarea').setValue('回访')
  expect(held()).toEqual({ text: '回访', imgList })
})

test('a list that isn’t one begins anew', async () => {
  const { page, held } = await mountNote('deepActivity', '{"text":"no list"}')
  await page.get('.action').trigger('click')
  expect(held()).toEqual([{ text: '', imgList: [] }])
})

test('a note keeps what was typed, and follows a record that is loaded again', async () => {
  const { page, record, held } = await mountNote('careRecord')
  await page.get('textarea').setValue('生日问候')
  expect(held()).toEqual({ text: '生日问候', imgList: [] })

  record.careRecord = JSON.stringify({ text: '春节问候', imgList: [photo] })
  await flushPromises()
  expect(page.get('textarea').element.value).toBe('春节问候')
  // Typing after the reload must build on the new note. With a stale copy, the photo that came
  // with it would be lost.
  await page.get('textarea').setValue('春节拜年')
  expect(held()).toEqual({ text: '春节拜年', imgList: [photo] })
})

test('the depth of the relationship is chosen', async () => {
  const { page, held } = await mountNote('singleDeepActivity')
  await page.get('.row').trigger('click')
  await page.get('[role=dialog] [role=option]').trigger('click')
  await flushPromises()
  expect(held()).toEqual({ text: '家访', code: '3', imgList: [] })
})

test('an entry of a list is deleted only after a confirmation', async () => {
  const entries = [
    { text: '一月', imgList: [] },
    { text: '二月', imgList: [] },
  ]
  const { page, held } = await mountNote('deepActivity', JSON.stringify(entries))
  // Both answers are given on the same page in this order: the first leaves two entries, the
  // second removes the first entry and leaves 二月.
  for (const [answer, left] of [
    ['取消', entries],
    ['确定', [entries[1]]],
  ] as const) {
    await page.get('.action').trigger('click')
    await flushPromises()
    await page
      .findAll('.van-dialog button')
      .find(button => button.text() === answer)!
      .trigger('click')
    await flushPromises()
    expect(held()).toEqual(left)
  }
})
