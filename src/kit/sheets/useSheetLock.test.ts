/*
 * Checks how sheets and dialogs behave around requests: what locks them, which button shows the
 * sending, when they close and what they keep after a refusal. The requests either stay pending,
 * until the test answers them or for good, or are refused at once with a message. `openSheet`
 * builds a page for the lock itself, and `openList` one whose sheet belongs to a row of a list
 * that can change meanwhile.
 */
import { flushPromises } from '@vue/test-utils'
import { Button } from 'vant/es/button'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive, ref, type Component } from 'vue'
import { useSubmit } from '@/kit/form/useSubmit'
import PagedList from '@/kit/list/PagedList.vue'
import { usePagedList } from '@/kit/list/usePagedList'
import { useRecord } from '@/kit/page/useRecord'
import { shownToast } from '@/runtime/feedback'
import { onShow } from '@/runtime/lifecycle'
import { pressBack } from '@/runtime/stack'
import { mountPage, switchApps } from '@/testing/page'
import BottomSheet from './BottomSheet.vue'
import FrameDialog from './FrameDialog.vue'
import ReasonSheet from './ReasonSheet.vue'

/** A page whose sheet sends something. The sheet closes with the answer, or with the tap. */
async function openSheet(sheet: 'sheet' | 'dialog', closesAtOnce = false) {
  const show = ref(true)
  // Replaced by the resolver of the pending promise once something is sent, so the test decides
  // when the answer arrives.
  let answer = () => {}
  const page = await mountPage(
    defineComponent(() => {
      const { submit } = useSubmit()
      const send = () => new Promise<void>(resolve => (answer = resolve))
      function act() {
        // Closing comes before `submit`, so the sheet is already shut when sending begins and the
        // lock doesn't take hold.
        if (closesAtOnce) show.value = false
        return submit({ send, next: () => closesAtOnce || (show.value = false) })
      }
      const given = { show: show.value, 'onUpdate:show': (now: boolean) => (show.value = now) }
      return () =>
        sheet === 'sheet'
          ? h(BottomSheet, { ...given, show: show.value, submitTitle: '确定', onSubmit: act })
          : h(FrameDialog, {
              ...given,
              show: show.value,
              confirmText: '确定',
              closeOnClickOverlay: true,
              onConfirm: act,
            })
    }),
  )
  // The last button of the footer is taken as the main action. It is looked up anew at every use,
  // since the popup may have been drawn again.
  const main = () => page.findAll('.van-popup footer button').at(-1)!
  return {
    show,
    tap: async () => (await main().trigger('click'), flushPromises()),
    answer: () => (answer(), flushPromises()),
    async tapBeside() {
      await page.get('.van-overlay').trigger('click')
    },
    // `stays` tells whether the popup is locked, `acts` whether its main button is free. A sheet
    // that opened during a request is not locked, yet its button is busy.
    looks: () => ({
      stays: page.get('.van-popup').attributes('inert') !== undefined,
      acts: !main().classes('van-button--loading'),
    }),
  }
}

test.each(['sheet', 'dialog'] as const)('a %s stays with the request that began in it', async kind => {
  const { show, tap, tapBeside, answer, looks } = await openSheet(kind)
  expect(looks()).toEqual({ stays: false, acts: true })
  await tap()
  await tapBeside()
  // The tap on the shade has no effect although the dialog allows closing by it: the lock goes
  // before `closeOnClickOverlay`.
  expect([show.value, looks()]).toEqual([true, { stays: true, acts: false }])
  await answer()
  expect(show.value).toBe(false)
  show.value = true
  await flushPromises()
  expect(looks()).toEqual({ stays: false, acts: true })
})

test.each([
  ['sheet', BottomSheet, { submitTitle: '提交' }],
  ['dialog', FrameDialog, { confirmText: '提交' }],
])(
  "a %s's main action doesn't show what a search in its content sends",
  async (_, sheet: Component, texts) => {
    const page = await mountPage(
      defineComponent(() => {
        const { submit } = useSubmit()
        // The promise never settles, so the page keeps sending until the test ends.
        const onClick = () => submit({ send: () => new Promise(() => {}) })
        const search = () => h('button', { onClick }, '搜索')
        return () => h(sheet, { show: true, ...texts }, search)
      }),
    )
    // No submit handler is given, so this tap sends nothing. The lock below can come only from the
    // search.
    await page.tap('提交') // the form lacks what the search finds
    await page.tap('搜索')
    // The whole popup is locked by a request from its content, but the footer keeps its text: the
    // main action didn't start that request.
    expect(page.get('.van-popup').attributes('inert')).toBeDefined()
    expect(page.get('.van-popup footer').text()).toContain('提交')
  },
)

test('of several actions in a sheet, only the one that was tapped shows that it is sending', async () => {
  const page = await mountPage(
    defineComponent(() => {
      const { submit } = useSubmit()
      const onClick = () => submit({ send: () => new Promise(() => {}) })
      const action = (text: string) => h(Button, { onClick }, () => text)
      return () => h(BottomSheet, { show: true }, { footer: () => ['保存', '提交'].map(action) })
    }),
  )
  await page.tap('保存')
  // A button that is sending shows its loading sign in place of its text, hence the empty string
  // for 保存.
  expect(page.texts('.van-popup footer button')).toEqual(['', '提交'])
})

test('one that opened after the tap can be left, and acts once the answer is there', async () => {
  // The sheet closes with the tap and opens again before the answer. That late answer must neither
  // close it nor leave its button busy.
  const { show, tap, answer, looks } = await openSheet('sheet', true)
  await tap()
  show.value = true
  await flushPromises()
  expect(looks()).toEqual({ stays: false, acts: false })
  await answer()
  expect([show.value, looks()]).toEqual([true, { stays: false, acts: true }])
})

/** A list whose rows can be cancelled with a reason, which the server refuses. */
async function openList() {
  // The list reads these ids whenever it loads, so changing them stands for what a colleague has
  // done on the server.
  const rows = ref<(number | undefined)[]>([11, 12, 13])
  const show = ref(false)
  const page = await mountPage(
    defineComponent(() => {
      const { submit } = useSubmit()
      const list = usePagedList(async () => rows.value.map(id => ({ id })))
      // A rejection with a message is a refusal by the server, unlike a lost answer.
      const cancel = () => submit({ send: () => Promise.reject({ message: '操作失败' }) })
      return () => [
        h(PagedList, { list }, ({ row }: any) =>
          h('button', { onClick: () => (show.value = true) }, `取消${row.id}`),
        ),
        h(ReasonSheet, {
          title: '取消',
          about: 1,
          show: show.value,
          'onUpdate:show': (now: boolean) => (show.value = now),
          onSubmit: cancel,
        }),
      ]
    }),
  )
  const reason = () => page.get('textarea')
  return { rows, show, tap: page.tap, reason }
}

// The sheet is opened from row 12. It closes only in the first case, where 12 is gone. In the
// third, 12 moves from the second place to the first, so its place in the list must not decide; in
// the fourth, a row without an id must not disturb the matching.
test.each([
  ['closes when a colleague has taken its step', [11, 13], false],
  ['keeps what was typed while its step is still offered', [11, 12, 13], true],
  ['keeps it when a row above has gone', [12, 13], true],
  ['keeps it when a row without an id has come', [undefined, 11, 12, 13], true],
])('a sheet %s', async (_, left, stays) => {
  const { rows, show, tap, reason } = await openList()
  await tap('取消12')
  await reason().setValue('重复下单')
  // Happens while the sheet is open, so the page still shows the old rows when the reason is sent.
  rows.value = left
  await tap('确定')
  expect([shownToast.value?.message, show.value]).toEqual(['操作失败', stays])
  if (stays) expect(reason().element.value).toBe('重复下单')
})

// The button 添加 is drawn only while the note is empty, so the first letter typed removes it. Its
// absence must not count as a step that someone else has taken.
test('one whose own entries hide the button that has led to it keeps them', async () => {
  const form = reactive({ note: '' })
  const show = ref(false)
  const page = await mountPage(
    defineComponent(() => {
      const { submit } = useSubmit()
      const record = useRecord(async () => ({}))
      onShow(record.refresh)
      const onInput = ({ target }: Event) => (form.note = (target as HTMLInputElement).value)
      return () => [
        form.note ? '' : h('button', { onClick: () => (show.value = true) }, '添加'),
        h(
          BottomSheet,
          {
            show: show.value,
            'onUpdate:show': (now: boolean) => (show.value = now),
            submitTitle: '确定',
            onSubmit: () => submit({ send: () => Promise.reject({ message: '描述过短' }) }),
          },
          () => h('input', { value: form.note, onInput }),
        ),
      ]
    }),
  )
  await page.tap('添加')
  await page.get('input').setValue('漏')
  // Leaving the app and coming back runs `onShow`, which loads the record again while the button
  // is already hidden. The refusal afterwards must still find the sheet open.
  await switchApps()
  await page.tap('确定')
  expect([shownToast.value?.message, show.value]).toEqual(['描述过短', true])
})

test('the back key closes a sheet by its cross, and taps nothing in it that is called so', async () => {
  const show = ref(true)
  const cancelOrder = vi.fn()
  // Stands in both the title and the content and reads 取消, a word that a search for a closing
  // button by its text could hit.
  const option = () => h('button', { onClick: cancelOrder }, '取消')
  await mountPage(() =>
    h(
      BottomSheet,
      {
        show: show.value,
        'onUpdate:show': (now: boolean) => (show.value = now),
        closeOnClickOverlay: false,
      },
      { title: option, default: option },
    ),
  )
  pressBack()
  // `show` is false right after `pressBack`, without waiting for a new drawing, and the button was
  // never tapped.
  expect([show.value, cancelOrder.mock.calls]).toEqual([false, []])
})
