import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { salesVisitApi } from '@/api/marketing/visits'
import * as phone from '@/device/phone'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { useCall } from './callRecord'

test('on a slow line the phone dials after a moment, whether the server has taken note or not', async () => {
  const dial = vi.spyOn(phone, 'dial').mockImplementation(() => {})
  await signInAs(cast.salesperson)
  intercept(url => (url.includes('recordCall') ? new Promise<void>(() => {}) : undefined))
  const page = await mountPage(
    defineComponent({
      setup: () => ({ call: useCall(salesVisitApi) }),
      template: `<button @click="call({ id: 1 }, '13705711111')">呼叫</button>`,
    }),
  )
  vi.useFakeTimers()
  await page.get('button').trigger('click')
  await vi.advanceTimersByTimeAsync(5000)
  expect(dial).toHaveBeenCalledExactlyOnceWith('13705711111')
})
