import { flushPromises } from '@vue/test-utils'
import { describe, expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { useRecord } from '@/kit/page/useRecord'
import { mountPage } from '@/testing/page'
import SearchBox from './SearchBox.vue'
import { usePagedList } from './usePagedList'

type Ask = (query: { text: string }) => Promise<string[]>
type Text = () => string

describe.each([
  ['a list', (ask: Ask, text: Text) => usePagedList(ask, () => ({ text: text() }))],
  [
    'a list that keeps its rows',
    (ask: Ask, text: Text) => usePagedList(ask, () => ({ text: text() }), { keepRows: true }),
  ],
  ['a record', (ask: Ask, text: Text) => useRecord(() => ask({ text: text() }), { watch: text })],
])('%s', (_, use) => {
  async function openSearch(props = {}) {
    const asked: string[] = []
    const waiting: (() => void)[] = []
    const ask: Ask = ({ text }) => {
      asked.push(text)
      return new Promise(resolve => waiting.push(() => resolve(['row'])))
    }
    const view = defineComponent(() => {
      const text = ref('')
      const list = use(ask, () => text.value)
      const model = { 'onUpdate:modelValue': (typed: string) => (text.value = typed) }
      return () => h(SearchBox, { ...props, ...model, modelValue: text.value, list, action: '搜索' })
    })
    const page = await mountPage(view)
    async function answer() {
      await flushPromises()
      for (const resolve of waiting.splice(0)) resolve()
      await flushPromises()
    }
    await answer()
    const confirm = () => page.get('button').trigger('click').then(answer)
    return { asked, answer, input: page.get('input'), confirm }
  }

  test('is asked once at each confirmation, of a new text or the same', async () => {
    const { asked, input, confirm } = await openSearch()
    await input.setValue('王 ')
    await confirm()
    expect(asked).toEqual(['', '王'])
    await confirm()
    expect(asked).toEqual(['', '王', '王'])
  })

  test('lets a second word follow the blank behind the first', async () => {
    const { asked, answer, input } = await openSearch({ live: true })
    await input.setValue('John ')
    await answer()
    await input.setValue(`${input.element.value}Smith`)
    await answer()
    expect(asked).toEqual(['', 'John', 'John Smith'])
  })

  test.each([
    ['at once', {}, ['', '王', ''], ''],
    ['at once, however long it waits for letters', { delay: 500 }, ['', '王', ''], ''],
    [
      'at the confirmation, and names the text in force until then',
      { emptyWaits: true },
      ['', '王'],
      '当前搜索：王',
    ],
  ])('is asked for all rows when the box is emptied: %s', async (_, props, questions, hint) => {
    const { asked, answer, input, confirm } = await openSearch(props)
    await input.setValue('王')
    await confirm()
    await input.setValue('')
    await answer()
    expect([asked, input.attributes('placeholder')]).toEqual([questions, hint])
    await confirm()
    expect([asked.at(-1), input.attributes('placeholder')]).toEqual(['', ''])
  })

  test('is asked once when the tap on the button also leaves the box', async () => {
    const { asked, input, confirm } = await openSearch({ countsOnBlur: true })
    await input.setValue('王')
    await input.trigger('blur')
    await confirm()
    expect(asked).toEqual(['', '王'])
  })
})
