import { cast, expect, spare, test } from '@e2e/support'

test('a quantity is changed, in spite of a failed save', async ({ phone }) => {
  spare('away', 'whoever comes back needs no other try')
  await phone.signIn(cast.salesperson, '/marketing/crm/intention/index')
  await phone.card('意向车型').first().click()
  await expect(phone.text(/^车型：/)).toBeVisible()
  await phone.tap('编辑')
  await phone.fill({ 请输入购车数量: 0 })
  await phone.tap('提交')
  await phone.expectToast('请输入购车数量')

  await phone.fill({ 请输入购车数量: 18 })
  await phone.page.route(/putEditIntention/, route => route.abort(), { times: 1 })
  for (const outcome of ['网络超时', '保存成功']) {
    await phone.tap('提交')
    await phone.answer('确认保存修改')
    await phone.expectToast(outcome)
  }
  await expect(phone.text('数量：18台')).toBeVisible()
})
