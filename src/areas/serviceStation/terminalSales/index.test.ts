import { expect, test } from 'vitest'
import ReasonSheet from '@/kit/sheets/ReasonSheet.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import SalesList from './index.vue'

test('whoever voids a sale from the list reads whose it is', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(SalesList)
  const button = () => page.findAll('article button').find(one => one.text() === '作废')
  await expect.poll(button).toBeTruthy()
  const card = button()!.element.closest('article')!
  await button()!.trigger('click')
  const [customer, orderNo] = page.getComponent(ReasonSheet).get('.subject').text().split(' ')
  expect(card.textContent).toContain(customer)
  expect(card.textContent).toContain(orderNo)
})
