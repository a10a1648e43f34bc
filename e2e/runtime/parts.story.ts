import { cast, test } from '@e2e/support'

test("a page that can't be loaded says so, and opens at the next tap", async ({ phone, page }) => {
  await phone.signIn(cast.salesperson, '/pages/menu')
  await page.route('**/assets/**', route => route.abort())
  await phone.tapTile('客户')
  await phone.expectToast('网络超时')
  await page.unroute('**/assets/**')
  await phone.tapTile('客户')
  await phone.expectPage('/marketing/crm/client/index')
})
