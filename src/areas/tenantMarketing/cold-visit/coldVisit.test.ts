import { expect, onTestFinished, test, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { mountPage } from '@/testing/page'
import { signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import ColdVisit from './cold-visit-add/index.vue'

test('a street that is typed while the phone is looking for a cold visit stays, and stays open', async () => {
  await signInAs(tenantCast.officer)
  simulate({ position: { longitude: 120.15, latitude: 30.27, after: 100 } })
  onTestFinished(() => simulate({ position: undefined }))
  const page = await mountPage(ColdVisit, { type: 'add' })
  await page.get('button[aria-label=定位]').trigger('click')
  const street = () => page.find<HTMLTextAreaElement>('[placeholder=请输入详细地址]')
  await street().setValue('五金厂东门')
  await vi.waitFor(() => expect(page.text()).toContain('杭州市'))
  expect(street().element?.value).toBe('五金厂东门') // once the phone has filled it in, it is only shown
})
