import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref, type Component } from 'vue'
import newShareList from '@/areas/digitalMarketing/material/newShareList.vue'
import orderVisibility from '@/areas/futureMade/orderVisibility/index.vue'
import MaterialAddPopup from '@/areas/serviceStation/components/MaterialAddPopup.vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'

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
  const ended = { code: 101022, causeMessage: '您的账号已在其他设备登录' }
  intercept(() => Response.json(ended, { status: 401 }))
  let time = 0
  vi.spyOn(performance, 'now').mockImplementation(() => (time += 5000)) // whatever was said has been read
  const page = await mountPage(view)
  await open?.(page)
  await flushPromises()
  await expect.poll(() => page.text()).toContain('重试')
  expect(shownToast.value?.message).toBe(ended.causeMessage)
  vi.restoreAllMocks()
})
