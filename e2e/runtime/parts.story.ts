import { cast, expect, spare, test } from '@e2e/support'

spare('any', 'these stories bring their own')

test("a page that can't be loaded says so, and opens at the next tap", async ({ phone, page }) => {
  await phone.signIn(cast.salesperson, '/pages/menu')
  await page.route('**/assets/**', route => route.abort())
  await phone.tapTile('客户')
  await phone.expectToast('网络超时')
  await page.unroute('**/assets/**')
  await phone.tapTile('客户')
  await phone.expectPage('/marketing/crm/client/index')
})

test("a choice of regions whose table can't be loaded opens at the next tap", async ({ phone, page }) => {
  await page.goto('/#/digitalMarketing/recommend/eleIndex')
  await phone.row('所在地区').waitFor()
  await page.route('**/assets/**', route => route.abort())
  await phone.row('所在地区').click()
  await phone.expectToast('网络超时')
  await page.unroute('**/assets/**')
  await phone.pick('所在地区', '江苏省', '南京市', '玄武区')
  await expect(phone.row('所在地区')).toContainText('玄武区')
})

test("an app whose first page can't be loaded offers another try", async ({ phone, page }) => {
  await phone.signIn(cast.salesperson)
  await page.route('**/assets/home*', route => route.abort(), { times: 1 })
  await page.reload()
  await phone.answer('加载失败', '重试')
  await phone.expectPage('/pages/index')
})

test('a shared link opens the web version, which lies in a folder of its server', async ({ page }) => {
  await page.route('**/assets/**', route => {
    const address = route.request().url()
    return address.includes('/app/')
      ? route.continue({ url: address.replace('/app/', '/') })
      : route.fulfill({ status: 404 })
  })
  await page.goto('/app/#/digitalMarketing/recommend/index')
  await expect(page.getByRole('button', { name: '确认提交' })).toBeVisible()
})
