import { cast, expect, test } from '@e2e/support'

test('a fulfilment waits for its approval, and then shows in the list, too', async ({ phone, backend }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/marketingPromise/list')
  await phone.card(/HT\d+803/).click()
  await phone.tap('兑现')
  await phone.pick('兑现时间')
  await phone.fill({ 请输入数量: 2 })
  await phone.tap('提交审批')
  await phone.expectToast('最多还能兑现1辆')
  await phone.fill({ 请输入数量: 1 })
  await phone.tap('提交审批')
  await expect(phone.card('兑现数量：1辆')).toBeVisible()
  await backend.decide('营销承诺兑现')
  await phone.pressBack()
  await expect(phone.card(/HT\d+803/)).toContainText('已兑现')
})
