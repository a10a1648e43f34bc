/*
 * Checks when a sheet with typed text opens by itself after the app restarts. Each case types
 * reasons into a cancellation sheet whose requests never get an answer, ends the app, mounts the
 * page anew and counts the text fields.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { useSubmit } from '@/kit/form/useSubmit'
import { createRequest } from '@/request'
import { createPage, stackPages } from '@/runtime/stack'
import { kept } from '@/store/stored'
import { endApp, mountPage } from '@/testing/page'
import ReasonSheet from './ReasonSheet.vue'

/**
 * Fails the way `fetch` does without a network, so it stays unknown whether the server has carried
 * out the cancellation.
 */
const request = createRequest(() => Promise.reject(new TypeError('Failed to fetch')))
const view = defineComponent(() => {
  const show = ref(false)
  const { submit } = useSubmit()
  const send = (reason: string) => submit({ send: () => request('post', 'cancel', { reason }) })
  return () => [
    h('button', { onClick: () => (show.value = true) }, '取消订单'),
    h(ReasonSheet, {
      about: 1,
      title: '取消原因',
      submitTitle: '确定',
      show: show.value,
      'onUpdate:show': (isShown: boolean) => (show.value = isShown),
      onSubmit: send,
    }),
  ]
})

async function openAndType(...reasons: string[]) {
  kept.token.set('token')
  const page = await mountPage(view)
  await page.tap('取消订单')
  // Every reason but the last is sent before the next is typed. With 客户改 and 客户改期, the first is
  // sent and the second stands as an unsent correction.
  for (const [index, reason] of reasons.entries()) {
    if (index) await page.tap('确定')
    await page.get('textarea').setValue(reason)
  }
  return page
}

test.each([
  ['was corrected since a try without an answer is open again', ['客户改', '客户改期'], 1],
  ['was sent in vain with that correction, too, is open again', ['客户改', '客户改期'], 1, true],
  ['was sent without an answer shows on the page what that has stored', ['客户改期'], 0, true],
  ['has never been sent waits for its button', ['客户改期'], 0],
])('after a restart, a sheet that %s', async (_, reasons, count, isSent = false) => {
  const before = await openAndType(...reasons)
  if (isSent) await before.tap('确定')
  // The second restart shows that opening the sheet, or leaving it closed, doesn't use up what was
  // kept.
  for (const _ of [1, 2]) {
    await endApp()
    const page = await mountPage(view)
    expect(page.findAll('textarea')).toHaveLength(count)
  }
})

test('a sheet that is still open stays the only one when its page is opened once more above it', async () => {
  const page = await openAndType('客户改', '客户改期')
  // Puts a second page with the same route on the stack while the first still shows its sheet.
  stackPages.push(createPage(1, stackPages[0].route))
  await flushPromises()
  expect(page.findAll('textarea')).toHaveLength(1)
})
