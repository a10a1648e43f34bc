/*
 * Checks the development page of open payments by taking the links out of its HTML, paying through
 * the first and expecting just that one to disappear.
 */
import { expect, test } from 'vitest'
import { paymentStatuses } from '@/api/serviceStation/payment'
import { backend } from '@server/testing'
import { paymentOrders } from '.'

test('each open payment is listed with the way to its payer, until it is paid', async () => {
  const list = async () => (await backend.request('/development/payments')).text()
  const links = async () => [...(await list()).matchAll(/href="\.\.(.+?)"/g)].map(([, address]) => address)
  const before = await links()
  expect(before).toHaveLength(paymentOrders.all(one => one.status === paymentStatuses.unpaid).length)
  // Without a `payer` field, the post pays by code.
  await backend.request(before[0], { method: 'POST' })
  expect(await links()).toEqual(before.slice(1))
})
