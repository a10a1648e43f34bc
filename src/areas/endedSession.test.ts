import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, reactive, ref, type Component } from 'vue'
import type { IssueRecord } from '@/api/svcdesk/workOrders'
import newShareList from '@/areas/digitalMarketing/material/newShareList.vue'
import orderVisibility from '@/areas/futureMade/orderVisibility/index.vue'
import { useProposals } from '@/areas/marketing/crm/client/useProposals'
import { blankCard } from '@/areas/marketing/crm/insurance/truckCards'
import { useRecognition } from '@/areas/marketing/crm/insurance/useRecognition'
import MaterialAddPopup from '@/areas/serviceStation/components/MaterialAddPopup.vue'
import OrderActions from '@/areas/svcdesk/myOrder/components/OrderActions.vue'
import ClockPage from '@/areas/marketing/crm/clock/index.vue'
import { simulate } from '@/device/platform'
import { salesMarket } from '@/features/customerBook/markets/sales'
import { useCustomerForm } from '@/features/customerBook/useCustomerForm'
import WorldPlaceRows from '@/features/visits/item-info-gmap.vue'
import LocateRow from '@/kit/places/LocateRow.vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'

const ended = { code: 101022, causeMessage: '您的账号已在其他设备登录' }
const parts = ref<InstanceType<typeof MaterialAddPopup>>()

test.each<[string, Component, open?: (page: VueWrapper) => unknown]>([
  ['the catalogue for guests', newShareList],
  ['the orders for trucks', orderVisibility, page => page.get('[role=tab]').trigger('click')],
  [
    'the parts for an order',
    { render: () => h(MaterialAddPopup, { pageType: 'intentOrder', ref: parts }) },
    () => parts.value!.openMaterialSelector(),
  ],
])('a failed load of %s leaves it to be read why the session has ended', async (_, view, open) => {
  await signInAs(cast.serviceAdvisor)
  intercept(() => Response.json(ended, { status: 401 }))
  let time = 0
  vi.spyOn(performance, 'now').mockImplementation(() => (time += 5000)) // each toast may be replaced at once
  const page = await mountPage(view)
  await open?.(page)
  await flushPromises()
  await page.shows('重试')
  expect(shownToast.value?.message).toBe(ended.causeMessage)
})

test("so does the search for a customer's truck, after which no order is written", async () => {
  await signInAs(cast.serviceAdvisor)
  intercept(() => Response.json(ended, { status: 401 }))
  const order = { responseTime: '2026-03-10 09:00:00', customerPhone: '13757100218' } as IssueRecord
  const page = await mountPage({ render: () => h(OrderActions, { order }) })
  await page.tap('下发服务单')
  await expect.poll(() => shownToast.value?.message).toBe(ended.causeMessage)
  await flushPromises()
  expect(shownToast.value?.message).toBe(ended.causeMessage)
  expect(page.find('.van-popup').exists()).toBe(false)
})

test.each<[string, () => Promise<unknown>]>([
  ['a company', () => useProposals(useCustomerForm(salesMarket, 'add')).getBaoyouliang('恒远物流')],
  [
    'a picture',
    () => {
      const card = reactive({ ...blankCard(1), bdsAttachments: [{ url: '/photo.jpg' }] })
      const sheet = { registerType: 'part' as const, notHandleReason: '', forms: [card] }
      return useRecognition(sheet, () => []).recognise(card, 'bdsAttachments')
    },
  ],
])('so does what a form looks up about %s', async (_, lookUp) => {
  await signInAs(cast.salesperson)
  intercept(() => Response.json(ended, { status: 401 }))
  let lookedUp!: Promise<unknown>
  await mountPage({ setup: () => void (lookedUp = lookUp()), render: () => null })
  await lookedUp
  expect(shownToast.value?.message).toBe(ended.causeMessage)
})

test.each<[string, Component]>([
  ['a place in China', { render: () => h(LocateRow, { locateAtOnce: true }) }],
  ['a place abroad', { render: () => h(WorldPlaceRows, { address: reactive({}) }) }],
  ['a clock-in', ClockPage],
])('so does the search for %s', async (_, view) => {
  await signInAs(cast.salesperson)
  simulate({ position: { longitude: 121.47, latitude: 31.23 } })
  intercept(() => Response.json(ended, { status: 401 }))
  await mountPage(view)
  await expect.poll(() => shownToast.value).toBeDefined()
  await flushPromises()
  expect(shownToast.value?.message).toBe(ended.causeMessage)
})
