import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { intercept, signInAs } from '@server/testing'
import scanCode from './scanCode.vue'

test('the next part waits until the one before is recorded', async () => {
  await signInAs(cast.engineer)
  let answer!: () => void
  const late = new Promise<void>(resolve => (answer = resolve))
  intercept(url => (/antifake$/i.test(url) ? late : undefined))
  const page = await mountPage(scanCode, { id: String(demoOrderId('completed')) })
  const code = page.get<HTMLInputElement>('input')
  await code.setValue('TKV100207-0501')
  await page.tap('确定')
  expect(page.text()).toContain('加载中')
  answer()
  await expect.poll(() => code.element.value).toBe('')
  expect(page.text()).not.toContain('加载中')
})
