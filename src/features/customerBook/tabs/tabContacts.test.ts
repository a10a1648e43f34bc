/*
 * Checks that a photo still being uploaded reaches the contact it was taken for, even if the list
 * of contacts changes meanwhile. The upload is held back, buttons are tapped, then it is completed
 * and the photos are counted by the contact's name.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import type { PhotoStore } from '@/api/uploads'
import { chooseInBrowser, photo } from '@/testing/files'
import { mountPage } from '@/testing/page'
import { emptyForm, newContact } from '@/features/customerBook/customerForm'
import { provideMarket } from '@/features/customerBook/market'
import { tenantMarket } from '@/features/customerBook/markets/tenant'
import TabContacts from './tabContacts.vue'

// `owner` is the index of the card that gets the photo. When 甲 is deleted, 乙 moves from index 1 to
// 0: his own photo must follow him, and one meant for 甲 must not land on him.
test.each([
  ['the notes are folded', 1, ['收起'], { 甲: 0, 乙: 1 }],
  ['the contact above is deleted', 1, ['删除', '确定'], { 乙: 1 }],
  ['its contact is deleted', 0, ['删除', '确定'], { 乙: 0 }],
])('a photo on its way stays with its contact when %s', async (_, owner, taps, photoCounts) => {
  let arrive!: () => void
  // `arrive` is set only when the upload starts, so a photo has to be chosen before it can be
  // called.
  const photos: PhotoStore = () => new Promise(resolve => (arrive = () => resolve({ url: '/a.png' })))
  const contactInfos = ['甲', '乙'].map(name => ({ ...newContact(), name }))
  const params = reactive({ ...emptyForm('edit').params, customerCate: '2', contactInfos })
  const page = await mountPage(
    defineComponent(() => {
      provideMarket({ ...tenantMarket, photos })
      return () => h('div', h(TabContacts, { params }))
    }),
  )
  async function tap(text: string) {
    const button = page.findAll('button').find(one => one.text() === text)!
    await button.trigger('click')
    await flushPromises()
  }

  await tap('展开')
  await page.findAll('.card')[owner].get('[aria-label=添加照片]').trigger('click')
  await flushPromises()
  await chooseInBrowser(photo())
  for (const text of taps) await tap(text)
  arrive()
  await flushPromises()

  // The photos are inside the JSON text of `socialLink`. A contact without a note has none.
  const photosOf = (note?: string) => (note ? JSON.parse(note).imgList : [])
  const counts = params.contactInfos.map(one => [one.name, photosOf(one.socialLink).length])
  expect(Object.fromEntries(counts)).toEqual(photoCounts)
})
