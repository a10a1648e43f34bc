import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { changeTypes } from '@/api/monthPlans'
import { customerDataItem } from '@/features/monthPlans/handOvers'
import { shownModals } from '@/runtime/feedback'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { signInAs } from '@server/testing'
import PlanPage from './index.vue'

test("what was entered into a new plan is still there after a look at last month's review", async () => {
  setClock('2026-12-26 10:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(PlanPage, { pageType: 'add', visitMonth: '2027-01' })
  const share = () => page.get<HTMLInputElement>('[placeholder=请填写]')
  await share().setValue('30')
  const row = { customerId: 1, customerName: '恒远物流', optType: '1' }
  customerDataItem.set({ changeType: changeTypes.add, selectCustomerItem: row })
  await switchApps()

  shownModals[0].answer(true)
  await flushPromises()
  expect(testRouter.currentRoute.value.path).toBe('/marketing/crm/visit/planReview/edit')
  await switchApps()
  await expect.poll(() => shownModals.length).toBe(1)
  expect([share().element.value, page.text().match(/恒远物流/g)?.length]).toEqual(['30', 1])
})
