import type { Page } from '@playwright/test'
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

/** But for the chat's, which loads by itself and may still be on its way. */
const loseParts = (page: Page) =>
  page.route(/\/assets\/(?!chatSocket)/, route => route.fulfill({ status: 404 }))

const replace = (page: Page) =>
  page.route('/', route => {
    const body = '<div id="app"></div><script type="module" src="/assets/index-new.js"></script>'
    return route.request().resourceType() === 'fetch' ? route.fulfill({ body }) : route.continue()
  })

test('a page whose app the server has replaced meanwhile offers to load the new one', async ({
  phone,
  page,
}) => {
  await phone.signIn(cast.salesperson, '/pages/menu')
  await loseParts(page)
  await replace(page)
  await phone.tapTile('客户')
  await phone.dialog('发现新版本').waitFor()
  await page.unrouteAll()
  await Promise.all([page.waitForEvent('load'), phone.answer('发现新版本')])
  await phone.tapTile('客户')
  await phone.expectPage('/marketing/crm/client/index')
})

test('a form takes photos also when the server has replaced its app, and outlives the load of the new one', async ({
  phone,
  page,
}) => {
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/myFeedback/detail', { id: '' })
  await page.getByRole('textbox').last().fill('急用')
  await loseParts(page)
  await phone.addPhoto()
  await expect(phone.button('照片 1')).toBeVisible()
  await page.unrouteAll()
  await phone.reload()
  await expect(phone.button('照片 1')).toBeVisible()
  await expect(page.getByRole('textbox').last()).toHaveValue('急用')
})

test("an app whose first page can't be loaded offers another try", async ({ phone, page }) => {
  await phone.signIn(cast.salesperson)
  await page.route('**/assets/home*', route => route.abort(), { times: 1 })
  await page.reload()
  await phone.answer('加载失败', '重试')
  await phone.expectPage('/pages/index')
})

test('an app that the browser has kept, but the server has replaced, loads anew at the next try', async ({
  phone,
  page,
}) => {
  await phone.signIn(cast.salesperson)
  await page.route('**/assets/home*', route => route.fulfill({ status: 404 }))
  await replace(page)
  await page.reload()
  await phone.dialog('加载失败').waitFor()
  await page.unroute('**/assets/home*')
  await Promise.all([page.waitForEvent('load'), phone.answer('加载失败', '重试')])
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
