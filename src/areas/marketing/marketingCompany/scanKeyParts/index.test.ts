/*
 * Tests the page on which the codes of a truck's key parts are scanned or typed, looked up by VIN
 * and saved. Much of it is about entries that aren't saved yet: they have to outlive a second
 * lookup, a failed one and the end of the app, and may go only after a question. The tests hold
 * back or fail chosen requests, and read `keyPartsOf` to see what the server has stored.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { getModelList, saveCarMessage } from '@/api/marketing/scanVerification'
import * as scanner from '@/device/scanner'
import { shownToast } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { keyPartsOf } from '@server/marketing/delivery/keyParts'
import { orderWithVin, saleOrders } from '@server/marketing/contracts/orders'
import { allAnswered, http, intercept, person, signInAs } from '@server/testing'
import ScanKeyParts from './index.vue'

// The user of the page is the factory clerk throughout; a colleague acts through `person`, beside
// this sign-in.
beforeEach(() => signInAs(cast.factoryClerk))

const builtTruck = () => saleOrders.find(one => Boolean(one.producedAt))!

test('a save keeps the codes that a colleague has corrected since the truck was looked up', async () => {
  const vin = builtTruck().vin!
  const page = await mountPage(ScanKeyParts)
  const fields = page.findAll('input')
  await fields[0].setValue(vin)
  // The codes at the time of the lookup. The save must leave them as they are, but for the engine
  // code and the front axle.
  const stored = keyPartsOf(vin)!.codes
  // The front axle's field is found by its value further down, so the lookup has to have filled
  // the form first.
  await expect.poll(() => page.findAll('input').map(one => one.element.value)).toContain(stored.engineCode)

  const { modelCode } = orderWithVin(vin)!
  const corrected = { vinCode: vin, modelCode, modelCodeTitle: '', engineCode: 'E2' }
  await person(cast.headquarters)(saveCarMessage, corrected)
  // The page still shows the old engine code here. The save must not send that back over the
  // colleague's E2.
  const axle = page.findAll('input').find(one => one.element.value === stored.frontAxle)!
  await axle.setValue('F2')
  await page.tap('保存')
  await expect.poll(() => keyPartsOf(vin)!.codes).toEqual({ ...stored, engineCode: 'E2', frontAxle: 'F2' })
})

test('a truck that is looked up before the models have come gets its model all the same', async () => {
  const vin = builtTruck().vin!
  // Does nothing until the request for the models is held back; then it is replaced by the
  // function that lets that request go on.
  let answer = () => {}
  intercept((url, call) => {
    if (url.includes(getModelList.path))
      return new Promise(resolve => (answer = () => resolve(http(url, call))))
  })
  const page = await mountPage(ScanKeyParts)
  const fields = page.findAll('input')
  await fields[0].setValue(vin)
  await allAnswered()
  answer()
  await expect.poll(() => fields[1].element.value).toBe(orderWithVin(vin)!.modelCode)
})

test('codes count in small letters, too, when they are typed', async () => {
  const { vin = '', modelCode } = builtTruck()
  const fields = (await mountPage(ScanKeyParts)).findAll('input')
  // Adds a space before the first t as well, so both the small letters and the gap have to be put
  // right before the lookup.
  await fields[0].setValue(vin.toLowerCase().replace('t', ' t'))
  await expect.poll(() => fields[1].element.value).toBe(modelCode)
})

test.each(['after a lookup', 'after a failed one'])(
  'codes that were entered %s stay when the same truck is looked up again',
  async when => {
    const vin = builtTruck().vin!
    let fails = when.includes('failed')
    // Reads `fails` at each request, so the second lookup succeeds once the flag is turned off.
    intercept(url => (fails && url.includes(vin) ? new Response('{}', { status: 500 }) : undefined))
    const page = await mountPage(ScanKeyParts)
    const field = (name: string) => page.row(name).get('input')
    await field('车架号').setValue(vin)
    // What shows that the lookup has ended: the message after a failure, otherwise the filled
    // product code.
    const answer = () => (fails ? shownToast.value?.message : field('产品编码').element.value)
    await expect.poll(answer).toBeTruthy()
    await field('前桥').setValue('F2')

    fails = false
    // Takes the last character away and types it again. The VIN is incomplete in between, and the
    // second step makes it a fresh lookup of the same truck.
    for (const typed of [vin.slice(0, -1), vin]) await field('车架号').setValue(typed)
    await flushPromises()
    const { engineCode } = keyPartsOf(vin)!.codes
    await expect.poll(() => field('发动机').element.value).toBe(engineCode)
    // The lookup fills the engine code, but must not touch the front axle entered by hand.
    expect(field('前桥').element.value).toBe('F2')
    await page.tap('保存')
    await expect.poll(() => keyPartsOf(vin)!.codes).toMatchObject({ engineCode, frontAxle: 'F2' })
  },
)

test.each([
  ['a truck', 0],
  ['a truck that could not be looked up', 500],
])('what was entered for %s comes back after a restart, once that is scanned again', async (_, status) => {
  const [vin, another] = saleOrders.all(one => Boolean(one.producedAt)).map(one => one.vin!)
  async function open(scanned = vin) {
    const page = await mountPage(ScanKeyParts)
    await page.row('车架号').get('input').setValue(scanned)
    await allAnswered()
    return page.row('变速箱').get('input')
  }
  // With status 0 the request goes through to the test server; with 500 the lookup fails.
  intercept(url => (status && url.includes(vin) ? new Response('{}', { status }) : undefined))
  await (await open()).setValue('B2')
  // True means that a question holds up the way back, as B2 isn't saved.
  expect(pressBack()).toBe(true)
  await endApp()
  // The interceptor reads this variable too, so lookups succeed after the restart.
  status = 0
  // Opens another truck first: B2 must not turn up there, and must still be kept for its own truck
  // afterwards.
  expect((await open(another)).element.value).not.toBe('B2')
  expect((await open()).element.value).toBe('B2')
})

test('scanned codes that are not saved yet go only after a question: on the way back, and with another truck', async () => {
  const [first, second] = saleOrders.all(one => Boolean(one.producedAt)).map(one => one.vin!)
  const page = await mountPage(ScanKeyParts)
  const shown = (label: string) => page.row(label).get('input').element.value
  async function scan(label: string, code: string) {
    vi.spyOn(scanner, 'scanCode').mockResolvedValueOnce(code)
    await page.get(`[aria-label=扫描${label}]`).trigger('click')
    await allAnswered()
  }
  await scan('车架号', first)
  // A VIN that has just been looked up doesn't count as unsaved, so nothing is asked yet.
  expect(pressBack()).toBe(false)
  await scan('变速箱', 'B2')
  expect(pressBack()).toBe(true)
  await page.tap('取消')
  // Scans the second truck twice. 取消 leaves the first VIN with B2 in place, 确定 takes the second
  // VIN and empties the gearbox field.
  for (const [answer, vin, code] of [
    ['取消', first, 'B2'],
    ['确定', second, ''],
  ]) {
    await scan('车架号', second)
    await page.tap(answer)
    await allAnswered()
    expect([shown('车架号'), shown('变速箱')]).toEqual([vin, code])
  }
})

test.each([0, 500])(
  'parts that are scanned before their truck stay with it (its lookup: %i)',
  async status => {
    const { vin = '' } = builtTruck()
    intercept(url => (status && url.includes(vin) ? new Response('{}', { status }) : undefined))
    const page = await mountPage(ScanKeyParts)
    // The gearbox comes first, while the form has no VIN. B2 has to be there after both scans, and
    // count as unsaved, whether or not the lookup succeeds.
    for (const [label, code] of [
      ['变速箱', 'B2'],
      ['车架号', vin],
    ]) {
      vi.spyOn(scanner, 'scanCode').mockResolvedValueOnce(code)
      await page.get(`[aria-label=扫描${label}]`).trigger('click')
      await allAnswered()
      expect(page.row('变速箱').get('input').element.value).toBe('B2')
      expect(pressBack()).toBe(true)
      await page.tap('取消')
    }
  },
)

test('parts that are scanned before their truck are there again when the phone ends the app during its lookup', async () => {
  const { vin = '' } = builtTruck()
  // This promise never settles, so the lookup is still under way when the app ends.
  intercept(url => (url.includes(vin) ? new Promise(() => {}) : undefined))
  const page = await mountPage(ScanKeyParts)
  await page.row('变速箱').get('input').setValue('B2')
  await page.row('车架号').get('input').setValue(vin)
  expect(pressBack()).toBe(true)
  await endApp()
  const again = await mountPage(ScanKeyParts)
  // The gearbox code is back without another scan of the VIN.
  expect(again.row('变速箱').get('input').element.value).toBe('B2')
})
