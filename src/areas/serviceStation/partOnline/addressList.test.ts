/*
 * Tests the address list, the address form and the order page that receives the chosen address,
 * signed in as a station manager. The main concern is what survives an interruption: a deletion,
 * the end of the app, or a change made by a colleague. Colleagues are played by calling the API
 * directly while a page is mounted, and `expect.poll` waits until the page or the server has
 * caught up.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  intentionAddOrUpdateAddress,
  intentionDeleteAddress,
  intentionReceiverAddressList,
} from '@/api/serviceStation/intention'
import { t } from '@/locale'
import { shownToast } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { endApp, lookElsewhere, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { person, signInAs } from '@server/testing'
import createAddress from './createAddress.vue'
import { savedAddress } from './address'
import addressList from './addressList.vue'
import edit from './edit.vue'

beforeEach(() => signInAs(cast.stationManager))

test('the chosen address stays chosen while another is deleted', async () => {
  const page = await mountPage(addressList)
  const choices = () => page.findAll('.choice')
  // Remembered by its text, because a deletion can shift the positions: if the first address goes,
  // the second moves to index 0.
  const second = choices()[1].text()
  await choices()[1].trigger('click')
  await page.tap('删除')
  await page.tap('确定')
  await expect.poll(() => choices().length).toBe(2)
  expect(page.get('.choice[aria-pressed=true]').text()).toBe(second)
})

test('an address that is chosen after the phone has ended the app reaches the order', async () => {
  const order = await mountPage(edit)
  // Typed before the app ends, so the last assertion can show that the order's own entries come
  // back too.
  await order.get('[placeholder=请输入客户姓名]').setValue('周大海')
  await endApp()
  const page = await mountPage(addressList)
  const second = page.findAll('.choice')[1]
  const chosen = second.get('b').text()
  await second.trigger('click')
  await endApp()
  // Nothing is chosen again after the restart. The confirmation has to hand over the earlier
  // choice.
  await (await mountPage(addressList)).tap('确定')
  const again = await mountPage(edit)
  await again.shows(chosen)
  expect(again.get<HTMLInputElement>('[placeholder=请输入客户姓名]').element.value).toBe('周大海')
})

test('an address that was saved to be used is the ticked one', async () => {
  const page = await mountPage(addressList)
  const [address] = await intentionReceiverAddressList()
  // The empty id makes this a new address, and `isDefault: 0` means that being the default can't
  // explain the tick.
  const saved = { ...address, id: '' as const, contact: '周大海', isDefault: 0 }
  await intentionAddOrUpdateAddress(saved)
  // The server gave the new address an id that `saved` lacks, so the page can't find it in the
  // list by that id.
  await lookElsewhere(() => savedAddress.set(saved))
  await expect.poll(() => page.find('.choice[aria-pressed=true]').text()).toContain('周大海')
})

test('an address that was corrected without an answer is not handed on as it was', async () => {
  const page = await mountPage(addressList)
  const [address] = await intentionReceiverAddressList()
  // Only the server changes here and `savedAddress` is not set, so the new street can reach the
  // page only by loading the list again.
  await lookElsewhere(() => intentionAddOrUpdateAddress({ ...address, address: '物流园路13号' }))
  await page.shows('物流园路13号')
})

test('an address that a colleague has deleted is gone after the refusal', async () => {
  const page = await mountPage(addressList)
  const last = (await intentionReceiverAddressList()).at(-1)!
  // The mounted page still shows the address, so the user's own deletion below meets one that is
  // already gone.
  await person(cast.serviceAdvisor)(intentionDeleteAddress, { id: Number(last.id) })
  await page.tap('删除')
  await page.tap('确定')
  await expect.poll(() => page.findAll('.choice').length).toBe(2)
})

test('an address that a colleague has deleted while it was edited can be read, but no longer saved', async () => {
  const { id } = (await intentionReceiverAddressList()).at(-1)!
  const page = await mountPage(createAddress, { id: String(id) })
  // The form appears once the address has loaded, so `waitFor` retries until `get` stops throwing.
  const name = await vi.waitFor(() => page.get<HTMLInputElement>('[placeholder=请输入客户姓名]'))
  await name.setValue('罗文')
  await person(cast.serviceAdvisor)(intentionDeleteAddress, { id: Number(id) })
  await page.tap('保存并使用')
  await page.shows(t('record.passed'))
  // The name typed before the refusal must still be readable, while the save button is gone.
  expect([name.element.value, page.texts('button').includes('保存并使用'), pressBack()]).toEqual([
    '罗文',
    false,
    false,
  ])
})

test('an address keeps what a colleague has changed meanwhile, but never his street in another district', async () => {
  // Fetches the default address from the server at each call, so polling it shows what was really
  // stored.
  const held = async () => (await intentionReceiverAddressList()).find(one => one.isDefault)!
  const asLoaded = await held()
  const page = await mountPage(createAddress, { id: String(asLoaded.id) })
  await expect.poll(() => page.find('textarea').exists()).toBe(true)
  // The colleague changes the phone and the user the street. The fields don't overlap, so a single
  // save must keep both.
  await intentionAddOrUpdateAddress({ ...asLoaded, contactPhone: '13800000000' })
  await page.get('textarea').setValue('物流园路13号')
  await page.tap('保存并使用')
  await expect.poll(held).toMatchObject({ contactPhone: '13800000000', address: '物流园路13号' })

  const again = await mountPage(createAddress, { id: String(asLoaded.id) })
  await expect.poll(() => again.find('textarea').exists()).toBe(true)
  // Spreading `asLoaded` also puts the original street back on the server, replacing number 13
  // from the first half. That is the street the last assertion expects.
  await intentionAddOrUpdateAddress({ ...asLoaded, district: '330104', districtName: '江干区' })
  await again.get('textarea').setValue('物流园路14号')
  await again.get('[placeholder=请输入客户姓名]').setValue('罗文')
  await again.tap('保存并使用')
  // The first save only brings up the conflict message. The second goes through, with the user's
  // name but the colleague's district and its street; number 14 is dropped.
  await expect.poll(() => shownToast.value?.message).toContain('同事刚刚修改了相同的内容')
  await again.tap('保存并使用')
  await expect.poll(held).toMatchObject({ contact: '罗文', district: '330104', address: asLoaded.address })
})
