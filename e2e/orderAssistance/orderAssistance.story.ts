import { cast, expect, spare, test } from '@e2e/support'

const list = '/marketing/crm/orderAssistance/index'

test('a call whose report failed is reported later, and the order is closed', async ({
  phone,
  backend,
  page,
}) => {
  spare('lost', 'a report fails here anyway')
  await backend.rule({ path: 'recordCall', status: 500, times: 1 })
  await phone.signIn(cast.salesperson, list)
  await phone.card('未响应').click()
  const failure = page.waitForResponse(/recordCall/)
  await phone.tap('呼叫')
  await failure
  await phone.reload()
  await expect.poll(() => phone.stored('lateNotes')).toBeFalsy()
  await phone.relaunch(list)
  await phone.card('已响应').click()
  await phone.fill({ 今日拜访总结: '客户下周看车' })
  await phone.tap('结束拜访')
  await phone.expectToast('保存成功')
  await expect(phone.card('已关单')).toHaveCount(2)
})
