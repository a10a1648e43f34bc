import { at, cast, expect, orgs, test } from '@e2e/support'

test('a first start is recorded, and can be edited after a rejection', async ({ phone, backend }) => {
  const order = () => phone.card('T1000310')
  await phone.signIn(at(cast.headquarters, orgs.abroad), '/serviceStation/bootOrder/index')
  const [code] = /JJD\d+/.exec((await order().textContent())!)!
  await phone.button('开机', order()).click()
  await phone.fill({ 客户姓名: 'Siam Freight', 联系电话: '812345678' })
  await phone.pick('开机日期')
  await phone.tap('提交')
  await phone.expectToast('请上传整车铭牌照片')
  for (const album of [0, 1]) await phone.addFromAlbum(phone.button('添加照片').nth(album))
  await expect(phone.button('照片 1')).toHaveCount(2)
  await phone.tap('提交')
  await phone.answer('提交成功', '知道了')
  await expect(order()).toContainText('审批中')
  await backend.decide(code, 'reject')
  await phone.reload()
  await expect(phone.button('编辑', order())).toBeVisible()
})
