import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { internationalBook } from '@/api/gcustomer/crm'
import { provideMarket } from '@/features/customerBook/market'
import { internationalMarket } from '@/features/customerBook/markets/international'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { members } from '@server/core/people'
import { breakDown, loseAnswer, signInAs } from '@server/testing'
import CustomerPeople from './CustomerPeople.vue'

async function showPeople() {
  await signInAs(internationalCast.representative)
  const { id } = await internationalBook.addCustomer({ customerCate: 2, name: 'Mekong Haulage' })
  const customer = await internationalBook.companyDetail({ id })
  const page = await mountPage(
    defineComponent(() => (provideMarket(internationalMarket), () => h(CustomerPeople, { customer }))),
  )
  async function choose(nth: number) {
    await vi.waitUntil(() => page.find('[role=option]').exists())
    await page.findAll('[role=option]')[nth].trigger('click')
    await page.tap('确认')
  }
  return { id, page, choose }
}

test('abroad, too, the reason for a transfer stays when the answer gets lost', async () => {
  const { page, choose } = await showPeople()
  await page.tap('转让')
  await choose(0)
  const reason = await vi.waitUntil(() => page.findAll('textarea').at(0))
  await reason.setValue('区域调整')
  loseAnswer(/customerTransfer/)
  await page.tap('确定')
  await expect.poll(() => shownToast.value?.message).toBe('网络超时')
  expect(reason.isVisible()).toBe(true)
  await page.tap('确定')
  await flushPromises()
  await expect.poll(() => shownToast.value?.message).toBe('转让成功')
})

test('without an answer about the monthly plans, a transfer goes on', async () => {
  const { page, choose } = await showPeople()
  breakDown(/customerPlanMonth/)
  await page.tap('转让')
  await choose(0)
  await page.shows('转让给')
})

test('two colleagues with one name can be told apart', async () => {
  const { page } = await showPeople()
  members.update(internationalCast.colleague.memberId, { name: internationalCast.manager.name })
  await page.tap('转让')
  const offered = () => page.texts('[role=option]')
  const namesakes = () => offered().filter(text => text.includes(internationalCast.manager.name))
  await expect.poll(() => namesakes()).toHaveLength(2)
  expect(new Set(namesakes()).size).toBe(2)
})
