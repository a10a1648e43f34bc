import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import type { VisitAddress, VisitOperations } from '@/api/visits'
import { simulate } from '@/device/platform'
import { provideVisitMarket } from '@/features/visits/market'
import { salesVisits } from '@/features/visits/markets/sales'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { breakDown, signInAs } from '@server/testing'
import ReturnRecord from './ReturnRecord.vue'

const office = { longitude: 120.2, latitude: 30.2 }
const home = { longitude: 121.47, latitude: 31.23 }

/** Opens the page at the end of a trip home, and keeps what it sends. */
async function open(findsPlace = true) {
  await signInAs(cast.salesperson)
  const sent: VisitAddress[] = []
  const finishReturnTrip = async (trip: { returnTripAddress: VisitAddress }) =>
    void sent.push(structuredClone(trip.returnTripAddress))
  const api = { ...salesVisits.api, finishReturnTrip } as unknown as VisitOperations
  const page = await mountPage(
    defineComponent(
      () => (provideVisitMarket({ ...salesVisits, api }), () => h(ReturnRecord, { asksDestination: false })),
    ),
  )
  const street = () => page.get('textarea').element as HTMLTextAreaElement
  if (findsPlace) await vi.waitUntil(() => street().value)
  return { page, sent, street }
}

test('whoever opens the page before the way home arrives when and where he ends it', async () => {
  vi.setSystemTime('2026-12-16 17:00')
  simulate({ position: office })
  const { page, sent } = await open()
  vi.setSystemTime('2026-12-16 19:30')
  simulate({ position: home })
  await switchApps()
  await page.tap('结束')
  await vi.waitUntil(() => sent.length)
  expect(sent).toMatchObject([{ ...home, provinceName: '上海市', actTime: '2026-12-16 19:30:00' }])
})

test('the way home has its kilometres though no address is found at its end', async () => {
  simulate({ position: office })
  const { page, sent, street } = await open()
  breakDown(/getPositionRegeo/)
  simulate({ position: home })
  await page.tap('结束')
  await vi.waitUntil(() => sent.length)
  expect(sent).toMatchObject([{ ...home, address: street().value }])
})

test('a place that was entered by hand is there again after the phone has ended the app, and is sent', async () => {
  simulate({ position: office })
  const before = await open()
  await before.page.get('textarea').setValue('江陵路口的停车场')
  await endApp()
  const { page, sent, street } = await open()
  await flushPromises()
  expect(street().value).toBe('江陵路口的停车场')
  await page.tap('结束')
  await vi.waitUntil(() => sent.length)
  expect(sent).toMatchObject([{ ...office, address: '江陵路口的停车场' }])
})

test('a street that was typed where the phone finds no place is there again after the phone has ended the app', async () => {
  simulate({ position: 'refused' })
  const before = await open(false)
  await before.page.get('textarea').setValue('江陵路口的停车场')
  await endApp()
  const { street } = await open(false)
  await flushPromises()
  expect(street().value).toBe('江陵路口的停车场')
})
