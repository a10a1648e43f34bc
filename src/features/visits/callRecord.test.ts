import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { salesVisitApi } from '@/api/marketing/visits'
import * as phone from '@/device/phone'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, loseAnswer, signInAs } from '@server/testing'
import { useCall } from './callRecord'

const mountCaller = (number = '13705711111') =>
  mountPage(
    defineComponent({
      setup: () => ({ number, call: useCall(salesVisitApi) }),
      template: `<button @click="call({ id: 1, source: 2 }, number)">呼叫</button>`,
    }),
  )

test.each([
  ["a company's landline, which its contact may have", '0571-88005678'],
  ['a number abroad', '+7 727 250-12-34'],
])('calls %s', async (_, number) => {
  const dial = vi.spyOn(phone, 'dial').mockImplementation(() => {})
  await signInAs(cast.salesperson)
  await (await mountCaller(number)).tap('呼叫')
  expect(dial).toHaveBeenCalledExactlyOnceWith(number)
})

test('on a slow line the phone dials after a moment, whether the server has taken note or not', async () => {
  const dial = vi.spyOn(phone, 'dial').mockImplementation(() => {})
  await signInAs(cast.salesperson)
  intercept(url => (url.includes('recordCall') ? new Promise<void>(() => {}) : undefined))
  const page = await mountCaller()
  vi.useFakeTimers()
  await page.get('button').trigger('click')
  await vi.advanceTimersByTimeAsync(5000)
  expect(dial).toHaveBeenCalledExactlyOnceWith('13705711111')
})

test('only a refused call asks for a screenshot: without a line, the app tells of it later', async () => {
  vi.spyOn(phone, 'dial').mockImplementation(() => {})
  await signInAs(cast.salesperson)
  const page = await mountCaller()
  const asks = () => page.text().includes('请截图当前界面')
  loseAnswer(/recordCall/)
  await page.tap('呼叫')
  expect(asks()).toBe(false)
  intercept(() => {})
  await page.tap('呼叫')
  await vi.waitFor(() => expect(asks()).toBe(true))
})
