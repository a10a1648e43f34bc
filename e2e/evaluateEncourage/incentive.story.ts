/*
 * Follows a station manager who reports an incentive as unpaid and then confirms it, and checks
 * where the back button leads from the incentives.
 */
import { cast, expect, test } from '@e2e/support'

test('an incentive is reported as unpaid, and then confirmed', async ({ phone }) => {
  await phone.signIn(cast.stationManager, '/serviceStation/evaluateEncourage/index')
  const row = phone.card('工单号').first()
  await phone.button('未收款上报', row).click()
  await phone.answer('进行异常上报吗？')
  await phone.expectToast('操作成功')
  // The array demands exactly one button, so the report has to be gone once it was made.
  await expect(row.getByRole('button')).toHaveText(['确认收款'])
  await phone.button('确认收款', row).click()
  await phone.answer('请确认是否收到')
  await expect(row).toContainText(/确认时间：\d{4}/)
})

test('back from the incentives are the to-dos that led there, or the home page as it was left, and no second one', async ({
  phone,
  page,
}) => {
  await phone.signIn(cast.engineer)
  await phone.open('/office/myTodo/index')
  await phone.search('激励')
  await phone.card('激励待确认收款').first().click()
  await phone.tap('返回')
  await phone.expectPage('/office/myTodo/index')

  // Opened without a to-do before it, the page must lead back to the home page, with no other page
  // left beside it.
  await phone.open('/serviceStation/evaluateEncourage/index')
  await phone.card('工单号').first().waitFor()
  await phone.tap('返回')
  await phone.tab('工作台').or(phone.button('工作台')).first().waitFor()
  await expect(page.locator('.page')).toHaveCount(1)
})
