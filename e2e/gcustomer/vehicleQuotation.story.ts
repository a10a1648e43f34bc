/*
 * Takes one user through a price query, from the choices it insists on, through a price change and
 * a truck without a price, to the stored records.
 */
import { expect, test } from '@e2e/support'
import { internationalCast } from '@server/gcustomer/cast'

test('a price is looked up, and its record outlives a change of the price table', async ({ phone, page }) => {
  await phone.signIn(internationalCast.colleague)
  await phone.openTile('海外报价查询')
  await phone.row('主机编码').click()
  await phone.expectToast('请先选择销售地区')
  await phone.pick('销售地区', '东南亚')
  await phone.pick('车型大类', '牵引车')
  await phone.pick('主机编码')
  await phone.pick('出发港口', '宁波港')
  await page.getByRole('radio', { name: 'CIF' }).click()
  await phone.tap('查询报价')
  await phone.expectToast('请先选择到达港口')
  await page.getByRole('radio', { name: 'FOB/DAP' }).click()
  await phone.tap('查询报价')
  await expect(phone.text('USD 86,000')).toBeVisible()

  // Ten percent on top of 86,000 gives the 94,600 expected next.
  await page.request.post('/shopApiPrefix/development/exportPrices?percent=10', { failOnStatusCode: true })
  await phone.tap('查询报价')
  await expect(phone.text('USD 94,600')).toBeVisible()

  // The chosen port stays, though the next truck doesn't leave from there.
  await phone.pick('主机编码', 'KT6 纯电牵引车 600kWh(KT6-600-E1)')
  await expect(phone.text('USD 94,600')).toBeHidden()
  await phone.tap('查询报价')
  await phone.expectToast('暂无报价，请更换车型或港口后再试')

  await phone.tap('查询记录')
  // Four lookups were tapped and the first was stopped for its missing port, which leaves three,
  // the one without a price included.
  await expect(phone.card('（UTC+8)')).toHaveCount(3)
  await phone.tap('详情')
  await phone.expectPage('/gcustomer/vehicleQuotation/details')
  // The record keeps the price of its own lookup, although the table now says 94,600.
  await expect(page.getByRole('definition').filter({ hasText: 'USD 86,000' })).toBeVisible()
})
