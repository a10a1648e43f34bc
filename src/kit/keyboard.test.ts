import { flushPromises } from '@vue/test-utils'
import { beforeAll, expect, test } from 'vitest'
import { defineComponent, h, reactive, Teleport, type Component } from 'vue'
import ComboBox from '@/kit/form/ComboBox.vue'
import FormRow from '@/kit/form/FormRow.vue'
import RecordInput from '@/kit/form/RecordInput.vue'
import StarRate from '@/kit/form/StarRate.vue'
import RecordCard from '@/kit/list/RecordCard.vue'
import SearchBox from '@/kit/list/SearchBox.vue'
import BottomSheet from '@/kit/sheets/BottomSheet.vue'
import OptionSheet from '@/kit/sheets/OptionSheet.vue'
import WheelSheet from '@/kit/sheets/WheelSheet.vue'
import PavikNav from '@/kit/page/pavik-nav.vue'
import { lookElsewhere, mountPage } from '@/testing/page'
import { modal } from '@/runtime/feedback'
import { listenToKeys } from '@/runtime/keyboard'

beforeAll(listenToKeys)

/** Presses keys on the focused element. */
async function press(...keys: string[]) {
  for (const key of keys) {
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    )
    await flushPromises()
  }
}
const focus = (selector: string) => {
  const element = document.querySelector<HTMLElement>(selector)!
  expect(element.tabIndex).toBe(0)
  element.focus()
}

test('a card and a row are opened by keys, and what takes no tap gets no focus', async () => {
  const taps: string[] = []
  const tap = (name: string) => ({ onTap: () => taps.push(name) })
  const page = await mountPage(
    defineComponent(() => () => [
      h(RecordCard, { title: '甲', ...tap('card') }),
      h(RecordCard, { title: '乙' }),
      h(FormRow, { label: '城市', arrow: true, ...tap('row') }),
      h(FormRow, { label: '省份', arrow: true, disabled: true, ...tap('locked') }),
    ]),
  )
  focus('article')
  await press('Enter')
  focus('.row')
  await press(' ')
  expect(taps).toEqual(['card', 'row'])
  expect(page.findAll('[tabindex="0"]')).toHaveLength(2)
})

const touch = async (element: HTMLElement) => {
  document.dispatchEvent(new Event('pointerdown'))
  element.focus()
  element.click()
  await flushPromises()
}

test.each([
  ['a key', () => press('Enter')],
  ['a finger', touch],
])('a sheet and a question that %s opens take the focus, and give it back', async (_, tap) => {
  const showing = reactive({ sheet: false })
  await mountPage(
    defineComponent(() => () => [
      h(FormRow, { label: '省份', arrow: true }),
      h(FormRow, { label: '原因', arrow: true, onTap: () => (showing.sheet = true) }),
      h(
        BottomSheet,
        { show: showing.sheet, 'onUpdate:show': (show: boolean) => (showing.sheet = show) },
        { default: () => h('button', { class: 'void', onClick: () => modal({ content: '作废？' }) }) },
      ),
    ]),
  )
  const row = document.querySelectorAll<HTMLElement>('.row')[1]
  row.focus()
  await tap(row)
  expect(document.activeElement!.role).toBe('dialog')
  const isRead = (selector: string) => !document.querySelector(selector)!.closest('[aria-hidden]')
  expect(['.row', '[role=dialog]', '[role=status]'].filter(isRead)).toEqual([
    '[role=dialog]',
    '[role=status]',
  ])
  document.querySelector<HTMLElement>('.void')!.click() // on an iPhone, this doesn't focus the button
  await flushPromises()
  expect(document.activeElement!.className).toContain('van-dialog')
  document.querySelector<HTMLElement>('.van-dialog__cancel')!.click()
  await flushPromises()
  expect(document.activeElement!.className).toBe('void')
  document.querySelector<HTMLElement>('.page-scroll')!.focus() // as a tap beside the sheet does
  document.querySelector<HTMLElement>('.close')!.click()
  await flushPromises()
  expect(document.activeElement).toBe(row)
  expect(isRead('.row')).toBe(true)
})

test('a page that opens takes the focus under its title, and gives it back as it closes', async () => {
  await mountPage(() => [h(PavikNav, { title: '客户' }), h(RecordCard, { title: '甲', onTap: () => {} })])
  const page = document.activeElement!
  expect(document.getElementById(page.getAttribute('aria-labelledby')!)!.textContent).toBe('客户')
  focus('article')
  await lookElsewhere(() => {
    expect(document.activeElement!.className).toBe('page-scroll')
    expect(document.activeElement).not.toBe(page)
  })
  expect(document.activeElement!.localName).toBe('article')
})

test('what stands on the frame of a page, such as the tabs at its foot, keeps the focus while keys are pressed', async () => {
  await mountPage(() => [
    h(RecordCard, { title: '甲', onTap: () => {} }),
    h(Teleport, { to: '.page', defer: true }, h('button', { class: 'tab' })),
  ])
  const tab = document.querySelector<HTMLElement>('.page > .tab')!
  tab.focus()
  await press('Enter')
  expect(document.activeElement).toBe(tab)
})

test('a wheel turns with the arrows', async () => {
  const heard: string[] = []
  const items = ['北', '中', '南'].map(name => ({ name, towns: [{ name: `${name}城` }] }))
  const given = { show: true, items, textKey: 'name', childKey: 'towns' }
  await mountPage(
    defineComponent(
      () => () =>
        h(WheelSheet as Component, {
          ...given,
          onConfirm: (chosen: typeof items) => heard.push(...chosen.map(one => one.name)),
        }),
    ),
  )
  expect(document.querySelectorAll('.van-picker-column__item[tabindex="0"]')).toHaveLength(2)
  focus('.van-picker-column__item--selected')
  await press('ArrowDown', 'ArrowDown', 'ArrowUp')
  document.querySelector<HTMLElement>('footer button')!.click()
  await flushPromises()
  expect(heard).toEqual(['中', '中城'])
})

test('a list’s entry is found by arrows and chosen by Enter, and stars are given by arrows', async () => {
  const heard: unknown[] = []
  const form = reactive({ stars: 3 })
  await mountPage(
    defineComponent(() => () => [
      h(OptionSheet, {
        show: true,
        options: [{ id: 1 }, { id: 2 }, { id: 3 }],
        chosen: 1,
        onConfirm: ([one]: object[]) => heard.push(one),
      }),
      h(StarRate, { modelValue: form.stars, 'onUpdate:modelValue': stars => (form.stars = stars) }),
    ]),
  )
  focus('[role=listbox]')
  await press('ArrowDown', 'ArrowDown', 'Enter')
  document.querySelector<HTMLElement>('footer button:last-child')!.click()
  await flushPromises()
  expect(heard).toEqual([{ id: 2 }])

  document.querySelector<HTMLElement>('.stars [aria-checked=true]')!.focus()
  await press('ArrowRight')
  expect(form.stars).toBe(4)
})

test('Enter leads from text to text, and closes the keyboard after the last, but not within a word', async () => {
  const box = (label: string, more = {}) => h(RecordInput, { label, ...more })
  await mountPage(
    defineComponent(() => () => [
      h(SearchBox),
      box('姓名'),
      box('工号', { disabled: true }),
      box('电话', { type: 'tel' }),
      box('备注', { multiline: true }),
      box('邮箱'),
    ]),
  )
  const current = () => (document.activeElement as HTMLInputElement).placeholder
  document.querySelector<HTMLElement>('[placeholder=请输入姓名]')!.focus()
  const word = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, isComposing: true })
  document.activeElement!.dispatchEvent(word)
  expect(current()).toBe('请输入姓名')
  await press('Enter')
  expect(current()).toBe('请输入电话')
  await press('Enter', 'Enter') // in a text of several lines, Enter begins a new one
  expect(current()).toBe('请输入备注')
  document.querySelector<HTMLElement>('[placeholder=请输入邮箱]')!.focus()
  await press('Enter')
  expect(current()).toBeUndefined()
})

test('Escape closes a sheet, but not while it drops a word that is being typed', async () => {
  const form = reactive({ isOpen: true })
  await mountPage(
    defineComponent(
      () => () =>
        h(BottomSheet, { show: form.isOpen, 'onUpdate:show': show => (form.isOpen = show!) }, () => [
          h(RecordInput, { label: '姓名' }),
        ]),
    ),
  )
  focus('[placeholder=请输入姓名]')
  for (const more of [{ isComposing: true }, { keyCode: 229 }])
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, ...more }),
    )
  expect(form.isOpen).toBe(true)
  await press('Escape')
  expect(form.isOpen).toBe(false)
})

test('a suggestion is reached by arrows and taken by Enter, but not within a word', async () => {
  const form = reactive({ city: '' })
  await mountPage(
    defineComponent(
      () => () =>
        h(ComboBox, {
          options: ['江北', '江南'],
          modelValue: form.city,
          'onUpdate:modelValue': (city: string) => (form.city = city),
        }),
    ),
  )
  document.querySelector('input')!.focus()
  await flushPromises()
  for (const key of ['ArrowDown', 'Enter']) {
    const inWord = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, isComposing: true })
    document.activeElement!.dispatchEvent(inWord)
    expect(inWord.defaultPrevented).toBe(false)
  }
  expect(form.city).toBe('')
  await press('Enter') // the list stays open until something is chosen
  await press('ArrowDown', 'ArrowDown')
  const heard = document.activeElement!.getAttribute('aria-activedescendant')!
  expect(document.getElementById(heard)!.textContent).toBe('江南')
  await press('Enter')
  expect(form.city).toBe('江南')
})

test.each([false, true])(
  'Enter leaves a text that no suggestion fits, unless it must be one: %s',
  async listedOnly => {
    await mountPage(
      defineComponent(() => () => h(ComboBox, { options: ['江北'], modelValue: '宁波', listedOnly })),
    )
    const input = document.querySelector('input')!
    input.focus()
    await flushPromises()
    await press('Enter')
    expect(document.activeElement === input).toBe(listedOnly)
  },
)
