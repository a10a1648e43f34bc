import { cast, expect, test } from '@e2e/support'

test('an answered feedback is closed and evaluated', async ({ phone, page }) => {
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/myFeedback/index')
  await phone.card('按车队查看').click()
  await expect(phone.text('方案说明：')).toBeVisible()
  await phone.tap('关闭工单')
  await phone.answer('确认关闭该工单吗？')
  await phone.expectToast('关闭该工单成功')
  await page.getByRole('radio', { name: '4星' }).first().click()
  await phone.tap('提交')
  await phone.expectToast('评价成功')
  await expect(phone.text('我的评价')).toBeVisible()
  await phone.pressBack()
  await phone.expectPage('/serviceStation/myFeedback/index')
  await expect(phone.card('按车队查看')).toContainText('已评价')
})
