/*
 * Plays the clerk at the gate, from the lookup of a truck to its release, against colleagues who
 * act on the same truck in between. The result of a lookup travels to the pages through
 * `lookedUpTruck`, so the tests set it before they mount a page. The helpers prepare a truck that
 * hasn't left and choose its dispatch type.
 */
import { expect, test, vi } from 'vitest'
import { noNeedlRelease, queryLeaveFactory } from '@/api/marketing/deliveryOperation'
import { confirmCarShipOut, getCarShipOutInfo } from '@/api/marketing/outScanCode'
import { t } from '@/locale'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leaveNull, person, signInAs } from '@server/testing'
import Confirm from './confirmOutInfo.vue'
import { lookedUpTruck } from './gate'
import Detail from './OutInfoDetail.vue'

/** The VIN of a truck at the gate, whose clerk has signed in. */
async function truckAtGate() {
  await signInAs(cast.factoryClerk)
  const { list } = await queryLeaveFactory({ hasLeft: false, keyword: '', pageNum: 1, pageSize: 1 })
  return list[0].vin
}

/** Looks the truck up, and says why it leaves. */
async function choose(type: string, vin: string) {
  // Has to come before the mounting, as the page gets its truck from this handover.
  lookedUpTruck.set(await getCarShipOutInfo({ vin, exactQuery: 1 }))
  const page = await mountPage(Confirm)
  await page.shows(vin)
  await page.get('[role=button]').trigger('click')
  await page.choice(type).trigger('click')
  return page
}

test('whoever goes back to a truck after a look at another one and a restart lets out the first one', async () => {
  await signInAs(cast.factoryClerk)
  lookedUpTruck.set({ vin: 'KORVEL-FIRST' })
  await mountPage(Confirm)
  // The first mounting has tied its truck to this history entry, whose state is put back later.
  const { state } = history
  history.replaceState(null, '') // as on a page above
  lookedUpTruck.set({ vin: 'KORVEL-SECOND' })
  await (await mountPage(Confirm)).shows('KORVEL-SECOND')
  // With the entry's own state back, the first truck must win, though the second was handed over
  // last.
  history.replaceState(state, '')
  await (await mountPage(Confirm)).shows('KORVEL-FIRST')
})

test('the gate reads why a truck was held back before it lets that out', async () => {
  const vin = await truckAtGate()
  // Reason 2 shows as 尾款未到, with the remark after it.
  await noNeedlRelease({ vin, notDeliverTruckReasonValue: '2', remark: '预计周五' })
  const page = await choose('销售发车', vin)
  await page.shows('暂不发车：尾款未到，预计周五')
  await page.tap('确认出门')
  await expect.poll(() => shownToast.value?.message).toBe('提交成功')
})

test('a truck that a colleague has let out meanwhile is no longer offered to be let out', async () => {
  const vin = await truckAtGate()
  const page = await choose('试验用车', vin)
  const sent = { vin, exactQuery: 1, truckDispatchType: 4, imgList: [] }
  await person(cast.headquarters)(confirmCarShipOut, sent)
  await page.tap('确认出门')
  await page.shows(t('record.ended'))
  expect(page.texts('button')).not.toContain('确认出门')
  expect(page.text()).toContain('车辆目的地-') // a trial has no buyer's destination
})

test('a truck that a colleague has let out for its buyer since shows so, and goes out again only at the next tap', async () => {
  const sent = { vin: await truckAtGate(), exactQuery: 1, imgList: [] }
  // Type 3 shows as 试验用车 on the detail page, and the colleague's type 1 below as 销售发车.
  await confirmCarShipOut({ ...sent, truckDispatchType: 3 })
  lookedUpTruck.set(await getCarShipOutInfo(sent))
  const page = await mountPage(Detail)
  await page.shows('试验用车')
  // Two hours, so that the colleague's dispatch is clearly later than the first one.
  vi.setSystemTime(Date.now() + 2 * 3_600_000)
  await person(cast.headquarters)(confirmCarShipOut, { ...sent, truckDispatchType: 1 })
  // This tap meets a newer dispatch than the page shows, so it brings that to the screen instead
  // of sending. The tap after it sends.
  await page.tap('重新出门')
  await page.shows('销售发车')
  // Waits until no button is loading, or the second tap could fall into the first one's work.
  await expect.poll(() => page.find('.van-button--loading').exists()).toBe(false)
  await page.tap('重新出门')
  await expect.poll(() => shownToast.value?.message).toBe('提交成功')
})

test('a truck isn’t held back where a server writes null for the reason', async () => {
  const vin = await truckAtGate()
  leaveNull('holdReason')
  lookedUpTruck.set(await getCarShipOutInfo({ vin, exactQuery: 1 }))
  const page = await mountPage(Confirm)
  await page.shows(vin)
  expect(page.text()).not.toContain('暂不发车')
})
