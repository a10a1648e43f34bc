import { expect, it } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { applications } from '@server/marketing/factoryVisits/records'
import { signInAs } from '@server/testing'
import Feedback from './feedback.vue'

it('marks the expense that reads as no amount, also a negative one', async () => {
  await signInAs(cast.salesperson)
  const { inspectionNo: id } = applications.find(one => one.status === '400')!
  const page = await mountPage(Feedback, { id })
  await page.tap('是')
  const amount = (label: string) => page.get(`[aria-label=${label}垫付费用]`)
  await amount('酒水').setValue('860')
  for (const [label, text] of [
    ['正餐', '-5'],
    ['礼品', '1.2.5'],
  ]) {
    await amount(label).setValue(text)
    await page.tap('确认保存')
    await expect.poll(() => page.get('[data-wrong] input').attributes('aria-label')).toBe(`${label}垫付费用`)
    await amount(label).setValue('')
  }
})
