import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { allPages } from '@/areas'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { handOver } from '@/kit/page/handOver'
import { endApp, mountPage, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { saleOrders } from '@server/marketing/contracts/orders'
import { signInAs } from '@server/testing'

const vinsWith = (status: string) => saleOrders.all(one => one.status === status).map(one => one.vin!)
const photosOf = (page: Page) => page.findComponent(PhotoGrid).props('photos')!
const marksOf = (page: Page) =>
  page.findAll('[role=radio]').map(mark => mark.attributes('aria-checked') === 'true')

async function open(page: string, query?: Record<string, string>) {
  const { view } = allPages[`/marketing/marketingCompany/${page}`]!
  return mountPage(((await view()) as { default: Component }).default, query)
}
function atGate(vin: string) {
  handOver('outScanCodeData').set({ vin })
  return open('outScanCode/confirmOutInfo')
}
function withSheets(vin: string) {
  handOver('selectList').set([{ vin }])
  return open('deliveryOperation/reuploadReceiptForm')
}
async function withParts(vin: string) {
  const page = await open('scanKeyParts/index')
  await page.get('input').setValue(vin)
  await expect.poll(() => codesOf(page).some(code => code.startsWith('TB'))).toBe(true)
  return page
}
const addPhoto = (page: Page) => photosOf(page).push({ url: demoPhoto('车') })
const codesOf = (page: Page) => page.findAll('input').map(one => one.element.value)

test.each<[string, (vin: string) => Promise<Page>, (page: Page) => unknown, (page: Page) => unknown]>([
  ['the photos at the gate', atGate, addPhoto, photosOf],
  ['the sign-off sheets', withSheets, addPhoto, photosOf],
  ['a sign', vin => open('signList/signConfirm', { vin }), addPhoto, photosOf],
  [
    'the marks of a check',
    vin => open('signList/truckCheck', { vinList: `${vinsWith('已完成')[0]},${vin}` }),
    page => page.findAll('[role=radio]').at(-1)!.trigger('click'),
    marksOf,
  ],
  ['scanned codes', withParts, page => page.findAll('input').at(-1)!.setValue('HQ2'), codesOf],
])(
  '%s are there again after the phone has ended the app, for the same truck',
  async (_, openFor, change, shown) => {
    await signInAs(cast.factoryClerk)
    const [own, other] = vinsWith('待发货')
    async function opened(vin: string) {
      const page = await openFor(vin)
      await flushPromises()
      return page
    }
    const shownFor = async (vin: string) => JSON.stringify(shown(await opened(vin)))
    const ofOther = await shownFor(other)
    const page = await opened(own)
    const before = JSON.stringify(shown(page))
    await change(page)
    await flushPromises()
    const after = JSON.stringify(shown(page))
    expect(after).not.toBe(before)
    await endApp()
    expect(await shownFor(other)).toBe(ofOther)
    expect(await shownFor(own)).toBe(after)
    // Going back gives it up.
    await mountPage(() => null)
    expect(await shownFor(own)).toBe(before)
  },
)
