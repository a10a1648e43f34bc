import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import OptionSheet from './OptionSheet.vue'

const list = (...names: string[]) => names.map(name => ({ id: names.indexOf(name) + 1, name }))
const letters = list('a', 'b', 'c')

/** The open sheet, on a page that keeps its events. */
async function openSheet(given: Record<string, unknown>) {
  const heard: unknown[] = []
  const props = reactive({
    options: letters,
    ...given,
    show: true,
    'onUpdate:show': (show: boolean) => (props.show = show),
    onConfirm: (chosen: { name: string; input?: string }[]) =>
      heard.push(chosen.map(one => [one.name, one.input].filter(Boolean).join(':')).join()),
    onCancel: () => heard.push('cancel'),
    onSearch: (text: string) => heard.push(`search ${text}`),
  })
  const page = await mountPage(defineComponent(() => () => h(OptionSheet as any, { ...props })))
  const press = async (selector: string, text: string) => {
    await page
      .findAll(selector)
      .find(one => one.text().startsWith(text))!
      .trigger('click')
    await flushPromises()
  }
  return {
    props,
    heard,
    page,
    tap: async (names: string) => {
      for (const name of names) await press('[role=option]', name)
    },
    press: (name: string) => press('button', name),
    marked: () => page.texts('[aria-selected=true] .label').join(''),
  }
}

test.each([
  ['one entry', {}, 'ab', 'b'],
  ['a second tap changes nothing', {}, 'aa', 'a'],
  ['… or takes the choice away', { clearable: true }, 'aa', ''],
  ['numbers are known by their text', { chosen: '2' }, '', 'b'],
  ['two entries to begin with, though only one can be chosen', { chosen: '1,2' }, '', 'a,b'],
  ['in the order of choosing', { multiple: true, chosen: [3, 1] }, 'cbc', 'a,b,c'],
  ['the first entry stands for all', { multiple: true, allFirst: true, chosen: 'x' }, 'bca', 'a'],
  ['… and goes when another comes', { multiple: true, allFirst: true, chosen: 1 }, 'bc', 'b,c'],
  ['a disabled entry', { options: [{ id: 1, name: 'a', disabled: true }] }, 'a', ''],
])('choosing: %s', async (_, given, taps, answer) => {
  const { tap, press, heard } = await openSheet(given)
  await tap(taps)
  await press('确认')
  expect(heard).toEqual([answer])
})

test('only a confirmed choice counts', async () => {
  const { tap, press, heard, props, marked } = await openSheet({ chosen: 1 })
  await tap('b')
  await press('取消')
  expect(heard).toEqual(['cancel'])
  props.show = true
  await flushPromises()
  expect(marked()).toBe('a')
})

test('a choice outlives the lists of a search', async () => {
  vi.useFakeTimers()
  const { tap, press, heard, page, props, marked } = await openSheet({
    chosen: '1,2',
    multiple: true,
    searchable: true,
  })
  await tap('bc')
  await page.get('input').setValue('d')
  await page.get('input').setValue('de')
  vi.advanceTimersByTime(500)
  props.options = [{ id: 4, name: 'd' }]
  vi.useRealTimers()
  await flushPromises()
  expect(marked()).toBe('')
  await tap('d')
  await press('确认')
  expect(heard).toEqual(['search de', 'a,c,d'])
})

test('a single choice that a search hides is not confirmed in place of what it finds', async () => {
  const checks = (chosen: unknown[]) => [[!chosen.length, 'none']]
  const { tap, press, heard, page } = await openSheet({ searchable: true, narrows: true, checks })
  await tap('a')
  await page.get('input').setValue('b')
  await press('确认')
  expect(shownToast.value?.message).toBe('none')
  await tap('b')
  await page.get('input').setValue('')
  await press('确认')
  expect(heard).toEqual(['b'])
})

test('what is tapped while a slow line still searches is confirmed', async () => {
  const { tap, press, heard, page, props } = await openSheet({ searchable: true })
  await page.get('input').setValue('a')
  await tap('a')
  props.options = [] // until the answer comes
  await flushPromises()
  await press('确认')
  expect(heard).toEqual(['a'])
})

test('a single choice that a search hides leaves the one from before', async () => {
  const { tap, press, heard, page, marked } = await openSheet({
    chosen: 3,
    clearable: true,
    searchable: true,
    narrows: true,
  })
  await tap('a')
  await page.get('input').setValue('b')
  await press('确认')
  expect(heard).toEqual(['c'])
  expect(marked()).toBe('c')
})

test('what is tapped takes the place of a choice that the list had not shown yet', async () => {
  const { tap, press, heard, props } = await openSheet({ searchable: true, chosen: 4 })
  await tap('a')
  props.options = list('a', 'b', 'c', 'd')
  await flushPromises()
  await press('确认')
  expect(heard).toEqual(['a'])
})

test('a search narrows the list by what stands beside the labels, too', async () => {
  const options = list('滤芯', '皮带').map(part => ({ ...part, number: `WG-${part.id}00` }))
  const { page } = await openSheet({ options, searchable: true, narrows: true, noteKey: 'number' })
  await page.get('input').setValue('wg200')
  expect(page.texts('[role=option] .label')).toEqual(['皮带'])
})

test('texts that belong to entries', async () => {
  const takesText = ({ name }: { name: string }) => name === '其他'
  const checks = (chosen: { input?: string }[]) => [[chosen.some(one => one.input === ''), 'no text']]
  const given = { multiple: true, searchable: true, takesText, checks, options: [] as unknown[] }
  const { press, heard, page, props, marked } = await openSheet({ ...given, chosen: '1,x,b,y' })
  props.options = list('a', 'b', '其他')
  await flushPromises()
  expect(marked()).toBe('a其他')
  expect(page.get('textarea').element.value).toBe('x,y')

  await page.get('textarea').setValue('')
  await press('确认')
  expect(shownToast.value?.message).toBe('no text')
  await page.get('textarea').setValue('z')
  await press('确认')
  expect(heard).toEqual(['a,其他:z'])
})

test.each([
  [
    'a refusal lets the page load again: somebody else may have been first',
    { message: '已派工' },
    '已派工',
    1,
  ],
  ['a lost answer does not: the next tap gets it', {}, '派工失败', 0],
  ['the end of a session is neither a failure nor a success', { hasSignedOut: true }, undefined, 0],
])('of a choice that is sent, %s', async (_, error, said, loads) => {
  const { tap, press, heard, page } = await openSheet({
    send: () => Promise.reject(error),
    failed: '派工失败',
  })
  const load = vi.fn()
  page.page.refreshers.add(load)
  await tap('a')
  await press('确认')
  expect([shownToast.value?.message, load.mock.calls.length, heard]).toEqual([said, loads, []])
})

test('one of hundreds is found, though the page offers no search', async () => {
  const signs = Array.from({ length: 500 }, (_, index) => String.fromCodePoint(0x4e00 + index))
  const [first, other] = [signs[0], signs[250]]
  const { page, props, heard, tap, press } = await openSheet({
    options: list(...signs),
    multiple: true,
    emptyText: '暂无人员',
  })
  await tap(first)
  await page.get('input[type=search]').setValue('没有的人')
  expect(page.text()).toContain('暂无数据') // there are people, but none with this name
  await page.get('input[type=search]').setValue(other)
  expect(page.texts('[role=option]')).toEqual([other])
  await tap(other)
  await press('确认')
  expect(heard).toContain(`${first},${other}`)
  Object.assign(props, { options: letters, show: true })
  await flushPromises()
  expect(page.find('input[type=search]').exists()).toBe(false)
})
