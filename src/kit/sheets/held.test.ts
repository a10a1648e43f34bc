/*
 * Checks that a sheet or dialog can't be left while its own request is under way, and that one
 * opened later isn't tied to that request. A small page sends a request that stays pending until
 * the test calls `answer`, so the state in between can be looked at.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { useSubmit } from '@/kit/form/useSubmit'
import { mountPage } from '@/testing/page'
import BottomSheet from './BottomSheet.vue'
import FrameDialog from './FrameDialog.vue'

/** A page that sends what its sheet submits. The answer closes the sheet, unless the tap has already. */
async function openSheet(sheet: 'sheet' | 'dialog', closesAtOnce = false) {
  const show = ref(true)
  // Does nothing until a request is sent; `send` then puts the resolver of its promise here.
  let answer = () => {}
  const page = await mountPage(
    defineComponent(() => {
      const { submit } = useSubmit()
      const send = () => new Promise<void>(resolve => (answer = resolve))
      function act() {
        if (closesAtOnce) show.value = false
        // With `closesAtOnce`, the answer leaves `show` alone. Otherwise it would close the sheet
        // that has opened in the meantime.
        return submit({ send, next: () => closesAtOnce || (show.value = false) })
      }
      const given = { show: show.value, 'onUpdate:show': (now: boolean) => (show.value = now) }
      return () =>
        sheet === 'sheet'
          ? h(BottomSheet, { ...given, show: show.value, submitTitle: '确定', onSubmit: act })
          : h(FrameDialog, { ...given, show: show.value, confirmText: '确定', onConfirm: act })
    }),
  )
  const main = () => page.findAll('.van-popup footer button').at(-1)!
  return {
    show,
    tap: async () => (await main().trigger('click'), flushPromises()),
    answer: () => (answer(), flushPromises()),
    async tapBeside() {
      await page.get('.van-overlay').trigger('click')
    },
    // `inert` on the popup shows that it is held, and the loading class on its main button that
    // the page is sending. The two can differ.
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
  expect([show.value, looks()]).toEqual([true, { stays: true, acts: false }])
  await answer()
  expect(show.value).toBe(false)
  show.value = true
  await flushPromises()
  expect(looks()).toEqual({ stays: false, acts: true })
})

test('one that opened after the tap can be left, and acts once the answer is there', async () => {
  // The tap closes the sheet before the request starts, so nothing is held. The reopened sheet can
  // be left, but its button waits, because sending is known per page.
  const { show, tap, answer, looks } = await openSheet('sheet', true)
  await tap()
  show.value = true
  await flushPromises()
  expect(looks()).toEqual({ stays: false, acts: false })
  await answer()
  expect([show.value, looks()]).toEqual([true, { stays: false, acts: true }])
})
