/*
 * Sends the form twice, the first time without getting an answer, and checks which buyers the
 * records hold in the end. A small correction must replace the first entry, while a different
 * buyer is added to it.
 */
import { expect, test } from 'vitest'
import PlaceSheet from '@/areas/digitalMarketing/components/PlaceSheet.vue'
import { topPopup } from '@/runtime/popups'
import { mountPage } from '@/testing/page'
import { leads } from '@server/digitalMarketing/records'
import { allAnswered, loseAnswer } from '@server/testing'
import RetentionOfFunds from './index.vue'

const first = ['高志远', '13911110001']

test.each([
  ['who corrects his number is there once', ['高志远', '13911110002'], 1],
  ['who corrects his name is there once', ['高志元', '13911110001'], 1],
  ['stays when the next one types over him', ['罗文', '13911110002'], 2],
])('a buyer whose form got no answer %s', async (_, next, count) => {
  const page = await mountPage(RetentionOfFunds)
  const place = { registrationProvince: '33', registrationCity: '3301' }
  page.getComponent(PlaceSheet).vm.$emit('choose', place)
  loseAnswer(/share/)
  for (const [name, phone] of [first, next]) {
    await page.get('[placeholder=请输入姓名]').setValue(name)
    await page.get('[placeholder=请输入手机号码]').setValue(phone)
    await page.tap('确定')
    await allAnswered()
    // A popup left by a submission would cover the form for the next round, so it is closed if
    // there is one.
    if (topPopup()) await page.tap('知道了')
  }
  const stored = leads.all(one => one.phone.startsWith('1391111000')).map(({ name, phone }) => [name, phone])
  // A count of 1 keeps just the later entry, which must have replaced the first; 2 keeps both, in
  // the order they were sent.
  expect(stored).toEqual([first, next].slice(-count))
})
