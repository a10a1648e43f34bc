import { cast, expect, test } from '@e2e/support'

test('the filter panel narrows the list, and its reset brings all back', async ({ phone, page }) => {
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/maintenanceReplacement/index')
  const chips = page.getByRole('group', { name: '类型' }).getByRole('button')
  const orders = page.getByRole('paragraph').filter({ hasText: /^订单类型：/ })
  await expect(orders.first()).toBeVisible()

  await phone.tap(/^类型/)
  const name = (await chips.nth(2).innerText()).trim()
  await chips.nth(2).click()
  await expect(chips.nth(2)).toHaveAttribute('aria-pressed', 'true')
  await phone.tap('确定')
  await expect(orders.filter({ hasNotText: name })).toHaveCount(0)
  await expect(orders.first()).toBeVisible()

  await phone.tap(name)
  await phone.tap('重置')
  await expect(orders.filter({ hasNotText: name })).not.toHaveCount(0)
})

test('a typed number counts with the next choice of a filter', async ({ phone, page }) => {
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/maintenanceReplacement/index')
  await expect(page.getByRole('article').first()).toBeVisible()
  await page.getByPlaceholder('请输入服务订单号').fill('没有这个单号')
  await phone.tap(/^状态/)
  await phone.tap('确定')
  await expect(phone.text('暂无服务订单')).toBeVisible()
})
