import { expect, it } from 'vitest'
import { getInspectionFeedback, saveInspectionFeedback } from '@/api/marketing/returnToCompanyInspection'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { applications } from '@server/marketing/factoryVisits/records'
import { signInAs } from '@server/testing'
import Feedback from './feedback.vue'

it('keeps what its user has told meanwhile on another phone', async () => {
  await signInAs(cast.salesperson)
  const { inspectionNo: id } = applications.find(one => one.status === '400')!
  const answers = Array(7).fill('satisfied')
  const told = {
    id,
    hasReimbursement: '1' as const,
    expenseList: [{ name: '酒店', amount: '860', isCustom: false }],
    surveyAnswers: [...answers, 'satisfied'],
    suggestion: '',
  }
  await saveInspectionFeedback(told)
  const page = await mountPage(Feedback, { id })
  await page.shows('860.00')

  const meanwhile = {
    expenseList: [...told.expenseList, { name: '宴请', amount: '1200', isCustom: false }],
    surveyAnswers: [...answers, 'unsatisfied'],
  }
  await saveInspectionFeedback({ ...told, ...meanwhile })
  await page.get('textarea').setValue('班车可以早一点')
  await page.tap('确认保存')
  await page.shows('保存成功')
  expect((await getInspectionFeedback({ id })).feedback).toEqual({
    hasReimbursement: '1',
    ...meanwhile,
    suggestion: '班车可以早一点',
  })
})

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
