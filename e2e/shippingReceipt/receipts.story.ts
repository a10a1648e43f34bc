import { queryReceiptList } from '@/api/marketing/shippingReceipt'
import { cast, expect, test, today } from '@e2e/support'

const list = '/marketing/crm/shippingReceipt/index'

test('a delivery is tracked, signed for and sealed', async ({ phone, page, backend }) => {
  const card = phone.card(/HT\d+803/)
  await phone.signIn(cast.salesperson, list)
  await card.getByText('发车数量').click()
  await phone.tap('查看轨迹')
  await expect(page.locator('.map-view').getByText('工厂', { exact: true })).toBeVisible()

  await phone.open(list)
  await phone.button('创建签收单', card).click()
  await phone.pickDate('签收日期', today)
  await phone.row('签章员').first().click()
  await phone.choose()
  await phone.tap('提交')
  await phone.expectToast('请选择预验收服务工程师')
  await phone.row('预验收工程师').click()
  await page.getByRole('option', { name: '马超群' }).click()
  await phone.tap('取消')
  await phone.row('预验收工程师').click()
  await phone.tap('完成')
  await phone.expectToast('请选择服务工程师')
  await page.getByRole('option', { name: '马超群' }).click()
  await phone.tap('完成')
  await phone.tap('提交')
  await phone.answer('签收单生成成功', '我知道了')

  await backend.decide('车辆签收单')
  await phone.tab('电子签章中').click()
  await phone.button('催办', card).click()
  await phone.answer('催办签章')
  await phone.answer('催办签章成功', '我知道了')

  const sealing = await backend.as(cast.salesperson)(queryReceiptList, {
    receiptStatus: '2',
    pageNum: 1,
    pageSize: 1,
  })
  await page.request.post('/shopApiPrefix/development/receipts', { form: { id: sealing.list[0].id } })
  await phone.tab('电子已签章').click()
  const file = page.waitForResponse(/\.pdf$/)
  await phone.button('预览', card).click()
  expect((await file).headers()['content-type']).toBe('application/pdf')
})

test("a sealed receipt that can't be fetched says so", async ({ phone, page }) => {
  await phone.signIn(cast.salesperson, list)
  await phone.tab('电子已签章').click()
  await page.route(/\.pdf$/, route => route.abort())
  await phone.button('预览').first().click()
  await phone.expectToast('下载失败：网络错误')
})

test('a paper receipt is withdrawn, and its trucks wait again', async ({ phone, page }) => {
  const card = phone.card(/HT\d+804/)
  await phone.signIn(cast.salesperson, list)
  await phone.button('创建签收单', card).click()
  await phone.pickDate('签收日期', today)
  await page.getByRole('radio', { name: '纸质单' }).click()
  await phone.tap('提交')
  await phone.expectToast('请上传附件')
  await phone.addFromAlbum()
  await phone.tap('提交')
  await phone.answer('签收单生成成功', '我知道了')
  await expect(phone.text('合同数：1')).toBeVisible()

  await phone.tab('待审核').click()
  await phone.button('撤销审批', card).click()
  await phone.answer('的车辆签收单审批吗？')
  await phone.expectToast('审批撤回成功!')
  await phone.tab('待签收').click()
  await expect(card).toContainText('发车数量：3')
})
