/*
 * Opens an order that can be written off, lets a colleague do so first, and checks that the user's
 * own attempt ends with the order shown as done and the button gone.
 */
import { expect, test } from 'vitest'
import { SubmitWriteOffOrder } from '@/api/marketing/scanVerification'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { person, signInAs } from '@server/testing'
import Detail from './detail.vue'

test('an order that a colleague has written off is not offered for it again', async () => {
  await signInAs(cast.serviceAdvisor)
  const order = { id: '15', userId: '7', userToken: '100' }
  const page = await mountPage(Detail, order)
  const offers = () => page.findAll('button').some(one => one.text() === '核销')
  await expect.poll(offers).toBe(true)
  // The page still offers the button after this, as it was loaded before.
  await person(cast.stationManager)(SubmitWriteOffOrder, order)
  await page.tap('核销')
  await page.tap('确定')
  await expect.poll(offers).toBe(false)
  expect(page.text()).toContain('已核销')
})
