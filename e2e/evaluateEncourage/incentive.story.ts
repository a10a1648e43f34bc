import { cast, expect, test } from '@e2e/support'

test('an incentive is reported as unpaid, and then confirmed', async ({ phone }) => {
  await phone.signIn(cast.stationManager, '/serviceStation/evaluateEncourage/index')
  const row = phone.card('工单号').first()
  await phone.button('未收款上报', row).click()
  await phone.answer('进行异常上报吗？')
  await phone.expectToast('操作成功')
  await expect(row.getByRole('button')).toHaveText(['确认收款'])
  await phone.button('确认收款', row).click()
  await phone.answer('请确认是否收到')
  await expect(row).toContainText(/确认时间：\d{4}/)
})
