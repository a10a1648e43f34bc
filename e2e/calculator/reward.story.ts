import { cast, expect, test } from '@e2e/support'

test('a good price shows the reward, a low one only the warning', async ({ phone }) => {
  await phone.signIn(cast.salesperson)
  await phone.openTile('提奖计算器')
  await phone.tap('计算提奖')
  await phone.expectToast('请输入单台合同净价')

  await phone.fill({ 单台合同净价: '520000.5.3' })
  await expect(phone.field('单台合同净价')).toHaveValue('520,000.5')
  await phone.tap('计算提奖')
  await expect(phone.dialog('提奖结果')).toContainText(/8000\.1.*500.*7500\.1/)
  await phone.answer('提奖结果')
  await phone.fill({ 销售台数: 2 })
  await expect(phone.text('扣减金额').first().locator('..')).toContainText('--')

  await phone.fill({ 单台合同净价: 470_000 })
  await phone.tap('计算提奖')
  await expect(phone.dialog('价格偏低')).toContainText('490,000')
  await expect(phone.dialog('提奖结果')).toBeHidden()
})

test('a price is corrected in its middle, key by key', async ({ phone }) => {
  await phone.signIn(cast.salesperson)
  await phone.openTile('提奖计算器')
  const price = phone.field('单台合同净价')
  const press = async (...keys: string[]) => {
    for (const key of keys) await phone.page.keyboard.press(key)
  }
  await phone.fill({ 单台合同净价: 234_567 })
  await press('Home', 'ArrowRight', '8', '9')
  await expect(price).toHaveValue('28,934,567')
  await press('Home', 'ArrowRight', 'ArrowRight', 'ArrowRight', 'Backspace', 'Backspace')
  await expect(price).toHaveValue('2,934,567')
})
