import { expect, it, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { mountPage } from '@/testing/page'
import '@server/testing'
import Consent from './index.vue'

// As on an iPhone, which lets no app end itself.
vi.mock('@/device/app', async original => ({ ...(await original<object>()), quitApp() {} }))

it("keeps asking whom it can't send away", async () => {
  simulate({ platform: 'ios' })
  const page = await mountPage(Consent)
  const isAsked = () => page.find('.must-answer').isVisible()
  await page.tap('不同意')
  expect(isAsked()).toBe(true)
  await page.tap('同意')
  await expect.poll(isAsked).toBe(false)
})
