import { hold } from '@e2e/runtime/slowServer'
import { cast, expect, spare, test } from '@e2e/support'

test('switching the organisation shows its notices and works there from then on', async ({
  phone,
  page,
  backend,
  clock,
}) => {
  spare('double', 'makes a try fail itself')
  spare('lost', 'a notice whose answer got lost comes when the page shows again')
  await phone.signIn(cast.stationManager)
  await page.getByText('岚川销售服务中心').click()
  const drawer = page.getByRole('dialog', { name: '切换公司' })
  await expect(drawer).toBeVisible()
  await phone.pressBack()
  await expect(drawer).toBeHidden()
  await page.getByRole('button', { name: '岚川销售服务中心' }).click()
  await expect(drawer.getByRole('button', { name: '岚川销售服务中心' })).toHaveCount(0)

  await drawer.getByRole('button', { name: '北岭配件中心库' }).click()
  await phone.expectToast('该账号已被禁用,请联系管理员')
  await drawer.getByPlaceholder('请输入公司名称').fill('KORVEL')
  await expect(drawer.getByRole('button', { name: 'Korvel International' })).toBeVisible()
  await expect(drawer.getByRole('button', { name: '澄湾社会服务站' })).toHaveCount(0)
  await drawer.getByPlaceholder('请输入公司名称').fill('')

  await backend.rule({ path: 'switchOrg', status: 500, times: 1 })
  await drawer.getByRole('button', { name: '澄湾社会服务站' }).click()
  await phone.expectToast('切换公司时发生错误')

  const change = await hold(page, 'switchOrg')
  const menus = page.waitForRequest(/common\/resource/)
  const countdowns = ['服务通知', '安全提醒'].map(notice =>
    phone.glimpse(`[role=dialog][aria-label=${notice}] button:disabled`, /^\ds$/),
  )
  await drawer.getByRole('button', { name: '澄湾社会服务站' }).click()
  await expect(page.getByRole('progressbar', { name: '切换中...' })).toBeVisible()
  await change.release()
  expect((await menus).headers().orgid).toBe('13')
  await expect(drawer).toBeHidden()
  await expect(phone.text('澄湾社会服务站')).toBeVisible()

  for (const countdown of countdowns) {
    await countdown
    await clock.pass(5000)
  }
  const last = page.getByRole('dialog', { name: '安全提醒' })
  await last.getByRole('button', { name: '我知道了' }).click()
  await expect(last).toBeHidden()
})

test("a link of the chat platform signs in the platform's own user and opens its page", async ({ page }) => {
  const state = encodeURIComponent('/gallery/index?component=FormRow@state=empty')
  await page.goto(`/#/pages/login/feishu?app_code=shop&code=forged&state=${state}`)
  await page.getByRole('link', { name: '陈立' }).click()
  await expect(page).toHaveURL(/gallery\/index\?component=FormRow&state=empty&from=feishu/)
  await expect(page.getByText('FormRow: empty')).toBeVisible()

  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByRole('tab', { name: '待办', exact: true })).toBeVisible()
})
