import { cast, expect, test } from '@e2e/support'

test('a wish is recorded with a new address and dispatched; another is cancelled', async ({
  phone,
  page,
}) => {
  await phone.signIn(cast.stationManager, '/serviceStation/partOnline/index')
  await phone.tap('新建意向单')
  await phone.fill({ 客户姓名: '周大海', 客户电话: '12900001111' })
  await page.getByRole('radio', { name: '是' }).click()
  await phone.row('收货地址').click()
  await phone.tap('新建')
  await phone.fill({ 收件人: '周小海', 手机号: '13900001112', '小区、写字楼、门牌号等': '码头路1号' })
  await phone.pick('所在地区')
  await phone.tap('保存并使用')
  await phone.expectToast('保存成功')
  await phone.tap(/周小海/)
  await phone.tap('确定')
  await expect(phone.row('收货地址')).toContainText('码头路1号')
  await phone.pick('车队', '恒远物流车队')
  await phone.row('车辆').click()
  await phone.choose('LKVTR6E40T1009100')
  await phone.tap('提交')
  await phone.expectToast('请输入正确的手机号')
  await phone.fill({ 客户电话: '13900001111' })
  await phone.tap('提交')
  await phone.expectToast('提交成功')

  await phone.button('派工', phone.card('周大海')).click()
  await phone.choose('马超群')
  await phone.expectToast('派工成功')
  await phone.button('取消', phone.card('孙丽华').first()).click()
  await phone.answer('确定是否取消意向单?')
  await phone.expectToast('取消成功')
  await phone.text('客户姓名：周大海').click()
  await phone.expectPage('/serviceStation/partOnline/detail')
  await expect(phone.text('马超群')).toBeVisible()
})

test('a paid wish is shipped, received and invoiced', async ({ phone }) => {
  await phone.signIn(cast.stationManager, '/serviceStation/partOnline/index')
  await phone.tab('待发货').click()
  await phone.tap('发货')
  await phone.button(/^确[定认]$/, phone.dialog()).click()
  await phone.expectToast('发货成功')

  await phone.tab('待签收').click()
  await phone.button('确认收货', phone.card('赵建国')).click()
  await phone.answer('确定客户已收货?')
  await phone.expectToast('确认收货成功')

  await phone.tab('已完成').click()
  await phone.button('申请开票', phone.card('赵建国')).click()
  await phone.fill({ 电子邮箱: 'zhao@mail.cn' })
  await phone.button('确定', phone.dialog()).click()
  await phone.expectToast('开票成功')
  await phone.button('查看发票', phone.card('赵建国')).click()
  await phone.expectPage('/serviceStation/terminalSales/showInvoice')
})

for (const from of ['index', 'detail'] as const)
  test(`the list shows what has happened at a sale begun on its ${from} page`, async ({ phone, page }) => {
    await phone.signIn(cast.stationManager, '/serviceStation/partOnline/index')
    await phone.tab('待工程师确认').click()
    if (from === 'detail') {
      await expect(phone.button('复制整单')).toHaveCount(1)
      await phone.text(/^客户姓名：/).click()
      await phone.expectPage('/serviceStation/partOnline/detail')
    }
    await phone.tap('转销售单')
    await phone.expectPage('/serviceStation/terminalSales/create')
    for (const name of ['紧急', '不需要']) await page.getByRole('radio', { name, exact: true }).last().click()
    await phone.tap('暂存')
    await phone.expectPage(`/serviceStation/partOnline/${from}`)
    if (from === 'detail') await phone.pressBack()
    await expect(phone.text('暂无数据')).toBeVisible()
    await phone.tab('待支付').click()
    await expect(phone.button('去收款')).toHaveCount(2)
  })
