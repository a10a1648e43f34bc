/*
 * Mounts the pickers on a page and checks what taps hand back: date and dictionary rows, the
 * two-wheel sheet, the searchable list and the option list. The rows take their value from
 * reactive state and write updates back into it, so a value that changes by mistake shows there.
 * The wheel and search tests collect in an array what is confirmed. The last test settles requests
 * by hand, to lead the sheets from a failure through loading to an empty answer.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive, ref, type Component } from 'vue'
import { oneByOne } from '@/api/dictionary'
import DateRow from '@/kit/form/DateRow.vue'
import DictRow from '@/kit/form/DictRow.vue'
import { useRecord } from '@/kit/page/useRecord'
import { useDictionary } from '@/services/dictionaries'
import { mountPage } from '@/testing/page'
import { textEntries } from '@/utils/dictionary'
import OptionSheet from './OptionSheet.vue'
import PickSheet from './PickSheet.vue'
import WheelSheet from './WheelSheet.vue'

const places = [
  { name: '江北', towns: [{ name: '岚川' }] },
  { name: '江南', towns: [{ name: '澄湾' }, { name: '云泊' }] },
]

// The third value lies before its own limit `now`, and confirming it untouched must not pull it up
// to the present. The first one has only a year and a month, and must keep that short form.
test.each<[string, Component, Record<string, unknown>]>([
  ['a month', DateRow, { modelValue: '2024-02', mode: 'year-month' }],
  ['a time', DateRow, { modelValue: '2024-02-29 07:05:00', start: Date.now() }],
  ['a plan that has passed', DateRow, { modelValue: '2024-02-29 07:05:00', min: 'now' }],
])('to look at %s and confirm changes nothing', async (_, row, props) => {
  // The handler lives in the same object as the value, so spreading `form` passes both to the row,
  // and an update draws the row again.
  const form: Record<string, unknown> = reactive({
    ...props,
    'onUpdate:modelValue': (value: unknown) => (form.modelValue = value),
  })
  const page = await mountPage(defineComponent(() => () => h(row, { ...form })))
  await page.get('.row').trigger('click')
  await flushPromises()
  await page.get('footer button').trigger('click')
  await flushPromises()
  expect([form.modelValue, page.find('.sheet').isVisible()]).toEqual([props.modelValue, false])
})

test('a page that stays open still offers the present minute', async () => {
  // The page is mounted at 09:59 and the row tapped at 10:20. A limit read only at mounting would
  // hold the choice at 09:59. Month 4 is May, since `Date` counts months from 0.
  vi.setSystemTime(new Date(2026, 4, 3, 9, 59))
  const chosen = ref<string | null>()
  const take = (text?: string | null) => (chosen.value = text)
  const row = () => h(DateRow, { modelValue: chosen.value, max: 'now', 'onUpdate:modelValue': take })
  const page = await mountPage(defineComponent(() => row))
  vi.setSystemTime(new Date(2026, 4, 3, 10, 20))
  await page.get('.row').trigger('click')
  await flushPromises()
  await page.get('footer button').trigger('click')
  await flushPromises()
  expect(chosen.value).toBe('2026-05-03 10:20:00')
})

test('a tap on a choice is the answer, and one on what was chosen changes nothing', async () => {
  const form = reactive({ size: '大' })
  const heard: unknown[] = []
  // The assignment yields the new size, so one expression both stores and records it.
  const take = (code: unknown) => heard.push((form.size = String(code)))
  const entries = textEntries(['小', '中', '大'])
  const page = await mountPage(
    defineComponent(() => () => h(DictRow, { modelValue: form.size, entries, 'onUpdate:modelValue': take })),
  )
  // Tapping 大, which is already chosen, closes the sheet without an update. So 大 is still the
  // selected one when the second pass opens the sheet, and only 中 is heard.
  for (const size of ['大', '中']) {
    await page.get('.row').trigger('click')
    await flushPromises()
    expect(page.get('[aria-selected=true]').text()).toBe('大')
    await page.choice(size).trigger('click')
    await flushPromises()
    expect(page.find('.sheet').isVisible()).toBe(false)
  }
  expect(heard).toEqual(['中'])
})

test('two wheels stay where the user has turned them when the page is drawn again', async () => {
  const heard: unknown[] = []
  const onConfirm = (_: unknown, at: unknown) => heard.push(at)
  const drawn = ref(0)
  const page = await mountPage(
    defineComponent(() => () => {
      // `drawn.value && 0` is 0 before and after the increment. Reading it makes the page draw
      // again, with new item objects of the same content, which must not turn the wheels back.
      const items = places.map(place => ({ ...place, drawn: drawn.value && 0 }))
      return h(WheelSheet as Component, { show: true, items, textKey: 'name', childKey: 'towns', onConfirm })
    }),
  )
  // Entry 1 of the first wheel is 江南. Its towns begin with 澄湾, hence the answer [1, 0].
  await page.findAll('.van-picker-column__item')[1].trigger('click')
  drawn.value++
  await flushPromises()
  await page.get('footer button').trigger('click')
  expect(heard).toEqual([[1, 0]])
})

test('two wheels open on their texts', async () => {
  const heard: unknown[] = []
  // `chosen` holds texts while the answer holds positions: 江南 is place 1, and 云泊 is town 1 within
  // it.
  const given = { show: true, items: places, textKey: 'name', childKey: 'towns', chosen: ['江南', '云泊'] }
  const page = await mountPage(
    defineComponent(
      () => () =>
        h(WheelSheet as Component, { ...given, onConfirm: (_: unknown, at: unknown) => heard.push(at) }),
    ),
  )
  await page.get('footer button').trigger('click')
  expect(heard).toEqual([[1, 1]])
})

test('one of hundreds is found by a search', async () => {
  const heard: unknown[] = []
  const items = Array.from({ length: 500 }, (_, index) => ({ dicCode: index, dicValue: `Kunde ${index}` }))
  const given = { show: true, items, onConfirm: (item: unknown) => heard.push(item) }
  const page = await mountPage(defineComponent(() => () => h(PickSheet as Component, given)))
  // Typed in lower case, the text must still find `Kunde 499`. No other of the 500 items contains
  // it, so the first option is the right one.
  await page.get('[type=search]').setValue('kunde 499')
  await page.get('[role=option]').trigger('click')
  expect(heard).toEqual([items[499]])
})

test('a search of the page keeps its keyboard, however many rows it brings', async () => {
  const given = reactive<{ show: boolean; items: object[] }>({ show: true, items: [] })
  const page = await mountPage(
    defineComponent(() => () => h(PickSheet as Component, { ...given }, () => h('input', { id: 'vin' }))),
  )
  const search = page.get('#vin').element
  // `toBe` compares the element itself. An input that was created anew when the list grows or
  // empties would lose its focus, and with it the phone's keyboard.
  for (const count of [3, 0, 500]) {
    given.items = Array.from({ length: count }, (_, index) => ({ dicValue: `${index}` }))
    await flushPromises()
    expect(page.get('#vin').element).toBe(search)
  }
})

const settles = () => {
  // Every call of `ask` adds a pending request, so the length of `asked` tells how often the
  // choices were asked for.
  const asked: { answer(names: string[]): void; fail(): void }[] = []
  const ask = () =>
    new Promise<string[]>((resolve, reject) => asked.push({ answer: resolve, fail: () => reject({}) }))
  return { asked, ask }
}

test.each<[string, (ask: () => Promise<string[]>) => () => readonly object[]]>([
  [
    'a dictionary',
    ask => {
      const entries = useDictionary(
        oneByOne(async () => textEntries(await ask())),
        'size',
      )
      return () => entries.value
    },
  ],
  [
    'a record',
    ask => {
      const found = useRecord(async () => textEntries(await ask()))
      return () => found.data ?? []
    },
  ],
])('choices of %s that failed are asked for again, and the sheet says what it waits for', async (_, load) => {
  const { asked, ask } = settles()
  const shown = reactive({ pick: false, list: false })
  const page = await mountPage(
    defineComponent(() => {
      // `load` runs once in setup, where composables belong. `entries()` is read while drawing, so
      // both sheets follow what arrives.
      const entries = load(ask)
      return () => [
        h(PickSheet as Component, { show: shown.pick, items: entries() }),
        h(OptionSheet as Component, {
          show: shown.list,
          options: entries(),
          labelKey: 'dicValue',
          valueKey: 'dicCode',
        }),
      ]
    }),
  )
  const settle = async (how: 'fail' | 'answer', names: string[] = []) => {
    asked.at(-1)![how](names)
    await flushPromises()
  }
  // The first load fails before a sheet is open. Opening each of the two sheets asks once more,
  // which makes three requests. The list that opens again makes the fourth, and that one is
  // answered with no entries.
  await settle('fail')
  for (const sheet of ['pick', 'list'] as const) {
    shown[sheet] = true
    await flushPromises()
    expect(page.get('[role=dialog]').text()).toContain('加载')
    await settle('fail')
    expect(page.get('[role=dialog]').text()).toContain('加载失败')
    shown[sheet] = false
    await flushPromises()
  }
  expect(asked).toHaveLength(3)
  shown.list = true
  await flushPromises()
  await settle('answer', [])
  expect(page.text()).toContain('暂无数据')
})
