import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { deliveries } from '@server/marketing/delivery/records'
import { signInAs } from '@server/testing'
import { lastSubmission } from '@/kit/form/useSubmit'
import { mountPage } from '@/testing/page'
import SignConfirm from './signConfirm.vue'

test.each([
  ['completes the VIN', undefined],
  ['leaves alone what was typed meanwhile', 'LKV123'],
])('a match %s', async (_, typed) => {
  await signInAs(cast.factoryClerk)
  const { vin } = deliveries.all()[0]
  const page = await mountPage(SignConfirm, { vin: vin.slice(-8) })
  await flushPromises()
  const field = page.get<HTMLInputElement>('input')
  const before = lastSubmission()
  void page
    .findAll('button')
    .find(one => one.text() === '匹配')!
    .trigger('click')
  if (typed) await field.setValue(typed)
  await expect.poll(() => lastSubmission() !== before).toBe(true)
  await lastSubmission()
  await flushPromises()
  expect(field.element.value).toBe(typed ?? vin)
})
