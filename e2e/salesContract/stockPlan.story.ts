import { marketingAdd, relatedOrderList } from '@/api/marketing/salesContract'
import { cast, expect, spare, test } from '@e2e/support'

test('orders from two pages make one stock plan, once', async ({ phone, page, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  const chen = backend.as(cast.salesperson)
  const { list } = await chen(relatedOrderList, { contractId: 801, pageNum: 1, pageSize: 20 })
  const saleOrderNos = [list[9].orderNo, list[3].orderNo]
  const tick = (name: string) => page.getByRole('checkbox', { name }).click()

  await phone.signIn(cast.salesperson, '/marketing/crm/salesContract/list')
  await phone.card(/HT\d+801/).click()
  await phone.tap('后一页')
  await tick(saleOrderNos[0])
  await phone.tap('上一页')
  await tick(saleOrderNos[1])
  await phone.tap('新建备货计划')
  await phone.tap('取消')
  await expect(phone.text('已选择2项')).toBeVisible()
  await phone.tap('新建备货计划')
  await phone.tap('提交')
  await phone.expectToast('请输入排产原因')
  await phone.fill({ 排产原因: '客户月底要车' })
  const request = page.waitForRequest(/marketingAdd/)
  await phone.tap('提交')
  await phone.expectToast('提交成功')
  await expect(phone.button('新建备货计划')).toBeHidden()

  const sent = (await request).postDataJSON()
  expect(sent).toMatchObject({ saleOrderNos })
  await expect(chen(marketingAdd, sent)).rejects.toThrow('已有备货计划')
})

test("a contract's page shows nothing of another contract, and no other order's truck", async ({
  phone,
  backend,
}) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/salesContract/list')
  await phone.card(/HT\d+801/).click()
  await phone.open('/marketing/crm/salesContract/details', { contractId: 803 })
  await phone.button('订单进度').first().click()
  await expect(phone.dialog()).toContainText('发运 进行中')
  await expect(phone.text(/HT\d+801/)).toBeHidden()

  await phone.tap('关闭')
  await backend.rule({ path: 'visualizationBasicProgress', status: 500 })
  await phone.button('订单进度').last().click()
  await expect(phone.dialog()).toContainText('加载失败')
  await expect(phone.dialog()).not.toContainText('LKV')
})
