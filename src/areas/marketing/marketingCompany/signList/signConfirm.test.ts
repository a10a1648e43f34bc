/*
 * Tests the form that signs for a truck, and the counts on the list's tabs. Most cases open the
 * form, let the carrier or headquarters sign for the same truck in the meantime, and then check
 * what wins: signed values survive empty fields, typed ones stay on the screen, and a confirmed
 * arrival closes the form. A truck whose sign status is falsy serves as the unsigned one.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { confirmSign, getSignList } from '@/api/marketing/deliveryOperation'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { deliveries, deliveryOf } from '@server/marketing/delivery/records'
import { intercept, loseAnswer, person, signInAs } from '@server/testing'
import { sendVersion } from '@/request/repeats'
import { shownToast } from '@/runtime/feedback'
import { pullHandlersOf } from '@/runtime/lifecycle'
import { useUserStore } from '@/store/modules/user'
import { mountPage, switchApps } from '@/testing/page'
import SignConfirm from './signConfirm.vue'
import SignList from './SignList.vue'

test.each([
  ['completes the VIN', undefined],
  ['leaves alone what was typed meanwhile', 'LKV123'],
])('a match %s', async (_, typed) => {
  await signInAs(cast.factoryClerk)
  const { vin } = deliveries.all()[0]
  // Gives just the last eight characters, which the match has to complete to the whole VIN.
  const page = await mountPage(SignConfirm, { vin: vin.slice(-8) })
  await flushPromises()
  const field = page.get<HTMLInputElement>('input')
  const before = sendVersion()
  // Not awaited, so that the typing below comes in while the match is still running.
  void page
    .findAll('button')
    .find(one => one.text() === '匹配')!
    .trigger('click')
  if (typed) await field.setValue(typed)
  // Waits for the version to rise by two from before the tap. Polling the field wouldn't do: what
  // was typed stands there from the start, so that case would pass before the match could
  // overwrite it.
  await expect.poll(sendVersion).toBe(before + 2)
  await flushPromises()
  expect(field.element.value).toBe(typed ?? vin)
})

test('a match says that it knows no such truck', async () => {
  await signInAs(cast.factoryClerk)
  const page = await mountPage(SignConfirm, { vin: 'LKVTR6E40T9999999' })
  await page.tap('匹配')
  await expect.poll(() => shownToast.value?.message).toBe('未查询到该车架号的相关信息')
  // The unknown VIN is taken out of the field, too.
  expect(page.get('input').element.value).toBe('')
})

test('whoever has typed only the end of a VIN is told to complete it, not that the truck is still here', async () => {
  await signInAs(cast.factoryClerk)
  const page = await mountPage(SignConfirm, { vin: deliveries.all()[0].vin.slice(-8) })
  // Tapped without a match before it, so the field still holds eight characters.
  await page.tap('确定')
  await expect.poll(() => shownToast.value?.message).toBe('车架号不完整，请先点击“匹配”')
})

test('a confirmation keeps what the carrier has signed since the form was opened', async () => {
  const { id, vin } = deliveries.find(one => !one.sign.status)!
  await signInAs(cast.headquarters)
  const page = await mountPage(SignConfirm, { id: String(id) })
  const given = {
    signTime: '2026-01-02 10:00:00',
    remark: '左前灯有划痕',
    attachments: [{ url: demoPhoto('签收单') }],
  }
  // The form was opened before this signature and has none of its values.
  await person(cast.factoryClerk)(confirmSign, { id, truckVin: vin, ...given })
  await page.tap('确定')
  // The time, remark and photo are still the carrier's, so the form's empty fields haven't
  // replaced them.
  await expect.poll(() => deliveryOf(vin)!.sign).toMatchObject({ ...given, status: 2 })
})

test('a confirmation whose answer got lost is sent by the same tap without a question', async () => {
  const { id, vin } = deliveries.find(one => !one.sign.status)!
  await signInAs(cast.headquarters)
  const page = await mountPage(SignConfirm, { id: String(id) })
  // The dot stands for any one character between the two words of the address.
  loseAnswer(/confirm.sign/)
  await page.tap('确定')
  await page.shows('提交确认收车时报错')
  expect(deliveryOf(vin)!.sign.signTime).toBeTruthy() // which the form didn't have
  // The server's record now differs from what the form was opened with, but through the user's own
  // first tap. It must not be taken for somebody else's change.
  await page.tap('确定')
  await page.shows('成功提交确认收车')
})

test('what the carrier has signed meanwhile shows in the open form, beside what was typed there', async () => {
  const { id, vin } = deliveries.find(one => !one.sign.status)!
  await signInAs(cast.headquarters)
  const page = await mountPage(SignConfirm, { id: String(id) })
  const remark = page.get('textarea')
  await remark.setValue('左前灯有划痕')
  const attachments = [{ url: demoPhoto('签收单') }]
  const given = { signTime: '2026-01-02 10:00:00', remark: '', attachments }
  // The signature arrives while the user is in another app; the form has to pick it up on the
  // return.
  await switchApps(() => person(cast.factoryClerk)(confirmSign, { id, truckVin: vin, ...given }))
  await page.shows('2026-01-02 10:00')
  expect(page.html()).toContain(attachments[0].url)
  // The carrier's remark is empty and must not wipe out the typed one.
  expect(remark.element.value).toBe('左前灯有划痕')
})

test.each([
  ['', ''],
  [' by somebody who has written another remark', '车况良好'],
])(
  'the carrier can no longer sign for a truck whose arrival was confirmed meanwhile%s',
  async (_, remark) => {
    const { id, vin } = deliveries.find(one => !one.sign.status)!
    await signInAs(cast.factoryClerk)
    const page = await mountPage(SignConfirm, { id: String(id) })
    await page.get('textarea').setValue('左前灯有划痕')
    const given = { signTime: '', remark, attachments: [] }
    // A confirmation by headquarters closes the form, here without a sign time and with either an
    // empty remark or a different one.
    await switchApps(() => person(cast.headquarters)(confirmSign, { id, truckVin: vin, ...given }))
    await page.shows('已提交或已结束，不能再修改')
    // The user's own words stay readable, though they can't be sent any more.
    expect(page.get('textarea').element.value).toBe('左前灯有划痕')
  },
)

test('the tabs count anew when the list is pulled, and only without a period', async () => {
  intercept(url => (url.includes(getSignList.path) ? new Promise(() => {}) : undefined)) // the long list isn't needed
  await signInAs(cast.headquarters)
  await useUserStore().getMenusList()
  const page = await mountPage(SignList)
  // Reads the number in brackets: 未签收(12) gives 12. A tab without a number gives NaN, which the
  // last expectation relies on.
  const unsigned = () => Number(/未签收\((\d+)\)/.exec(page.text())?.[1])
  await expect.poll(unsigned).toBeGreaterThan(0)
  const before = unsigned()
  const { id, vin } = deliveries.find(one => !one.sign.status)!
  await person(cast.factoryClerk)(confirmSign, {
    id,
    truckVin: vin,
    signTime: '',
    remark: '',
    attachments: [],
  })
  // Runs the page's pull handlers directly, in place of the gesture.
  pullHandlersOf(page.page).forEach(pull => pull())
  // The colleague has signed for one truck since the first count.
  await expect.poll(unsigned).toBe(before - 1)

  // The counts are those of all times.
  await page.get('.date-range button').trigger('click')
  await page.tap('确定')
  await page.tap('确定')
  // With a period chosen, the tab shows no number at all.
  await expect.poll(unsigned).toBeNaN()
})
