import { cast, expect, spare, test } from '@e2e/support'

test('the branch is offered what the province has chosen', async ({ phone }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  await phone.signIn(cast.provinceManager, '/marketing/crm/visit/keyCustomers/provinceCustomers')
  await phone.tap('设定省区重点客户')
  await phone.tap('确定')
  await phone.expectToast('请选择设定重点客户')
  await phone.tap('计划提报人')
  await phone.choose('大客户经理李娜(2家)')
  await phone.page.getByRole('checkbox', { name: '全选' }).click()
  await phone.tap('确定')
  await expect(phone.text('重点客户数').locator('..')).toContainText('重点客户数2')

  await phone.signIn(cast.branchHead, '/marketing/crm/visit/keyCustomers/companyCustomers')
  await expect(phone.text('1个省区，共提报2个重点客户')).toBeVisible()
  await phone.tap('设置分公司关键客户')
  await expect(phone.card('大客户经理')).toHaveText([/李娜/, /李娜/])
})
