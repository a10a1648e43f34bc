import { cast, expect, test, today } from '@e2e/support'
import { salesCast } from '@server/marketing/cast'

const national = '/marketing/crm/portrait/national'

test('a company without people leaves no scores, and another shows its first person', async ({ phone }) => {
  await phone.signIn(salesCast.administrator, national)
  await expect(phone.text('综合得分')).toBeVisible()
  await phone.tap('华东')
  await phone.choose('华南')
  await phone.expectToast('无该区域数据')
  await expect(phone.text('暂无数据')).toBeVisible()
  await expect(phone.text(/综合得分|陈立/)).toBeHidden()

  await phone.tap('华南')
  await phone.choose('华北')
  await expect(phone.button('徐佳')).toBeVisible()
  await expect(phone.text('综合得分')).toBeVisible()
})

test('a province finds its people though the first portrait has failed', async ({ phone, backend }) => {
  await backend.rule({ path: 'quadrantPersonalDate', status: 500, body: {}, times: 1 })
  await phone.signIn(salesCast.administrator, national)
  await phone.expectToast('网络超时')
  await phone.tap('浙江省区')
  await phone.choose('江苏省区')
  await expect(phone.button('杨帆')).toBeVisible()
  await expect(phone.text('综合得分')).toBeVisible()
})

test('another try brings the tree that has failed, too', async ({ phone, backend }) => {
  for (const path of ['companyProvenceAccountList', 'quadrantPersonalDate'])
    await backend.rule({ path, status: 500, body: {}, times: 1 })
  await phone.signIn(cast.branchHead, '/marketing/crm/portrait/company')
  await phone.tap('重试')
  await expect(phone.button('陈立')).toBeEnabled()
  await expect(phone.text('综合得分')).toBeVisible()
})

test("a new day in the score details leaves the page's day", async ({ phone }) => {
  await phone.signIn(cast.salesperson)
  await phone.openTile('我的画像')
  await phone.tap('明细')
  await expect(phone.dialog()).toContainText('总计')
  await phone.tap(/^2026年12月\d+日$/)
  await phone.choose('2026年', '11月', '3日')
  await expect(phone.button('2026年11月3日')).toBeVisible()
  await phone.tap('关闭')
  await expect(phone.text('（由每个客户单独计算后累加）')).toBeHidden()
  await expect(phone.button(today)).toBeVisible()
  await phone.tap('明细')
  await expect(phone.button(/^2026年12月\d+日$/)).toBeVisible()
})

test('a tap on a segment of the pie brings its area into view', async ({ phone, page }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/portrait/personal')
  const area = page.getByRole('heading', { name: '执行能力' })
  await expect(area).not.toBeInViewport()
  await page.locator('.pie canvas').click({ position: { x: 250, y: 170 } })
  await expect(area).toBeInViewport()
})
