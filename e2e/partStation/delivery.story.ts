import { Addantifake } from '@/api/serviceStation/antiFake'
import { at, cast, expect, orgs, test } from '@e2e/support'
import { withShortIds } from '@server/core/plain'

test('one station ships, and the other receives', async ({ phone, page, backend }) => {
  const other = at(cast.stationManager, orgs.socialStation)
  await phone.signIn(cast.stationManager, '/serviceStation/partStation/index')
  const order = phone.card('出库扫码').first()
  const [orderNo] = (await order.innerText()).match(/PJ\d+/)!
  await phone.button('出库扫码', order).click()
  await phone.tap('创建发货单')
  await page.getByRole('checkbox', { name: '全选' }).click()
  await phone.tap('保存')
  await phone.expectToast('保存成功')
  await phone.tap('扫码出库')
  await phone.expectPage('/serviceStation/maintenanceReplacement/scanCode')

  const busiDeliverId = Number(/busiDeliverId=(\d+)/.exec(withShortIds(page.url()))![1])
  const scan = (who: typeof other, serial: number) =>
    backend.as(who)(Addantifake, { busiDeliverId, code: `TKV100200-000${serial}`, sn: '', deviceId: '' })
  for (const serial of [1, 2]) await scan(cast.stationManager, serial)
  await expect(scan(cast.stationManager, 1)).rejects.toThrow('请勿重复')
  for (const serial of [1, 2]) await scan(other, serial)
  for (const who of [other, cast.stationManager]) {
    await phone.signIn(who, '/serviceStation/partStation/index')
    await expect(phone.card(orderNo)).toContainText('已完成')
  }
})
