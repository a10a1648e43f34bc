import { cast, expect, test } from '@e2e/support'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'

const toPhotos = { id: demoOrderId('rescueRepairs'), urlType: 'OUT_REPAIR' } as const

test('on a computer, what lies over a page is as wide as the page, and a picture takes the whole window', async ({
  phone,
  page,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 })
  await phone.signIn(cast.engineer, '/serviceStation/serviceOrder/rescueImg', toPhotos)
  const paper = (await page.locator('#app').boundingBox())!
  expect(paper).toMatchObject({ x: 400, width: 480 })
  await phone.button('添加照片').first().click()
  await expect(phone.dialog('从相册选择')).toBeVisible()
  expect(await phone.dialog('从相册选择').boundingBox()).toMatchObject({ x: 400, width: 480 })
  await phone.pressBack()

  await phone.relaunch('/serviceStation/serviceOrder/franchiseDetail', { id: demoOrderId('unpaid') })
  await phone.button('照片 1').first().click()
  await expect(page.locator('.van-image-preview')).toHaveCSS('width', '1280px')
})

test('a printed page is there to its end, without its buttons', async ({ phone, page }) => {
  await phone.signIn(cast.engineer, '/serviceStation/serviceOrder/franchiseDetail', {
    id: demoOrderId('unpaid'),
  })
  const main = phone.button('去支付')
  await expect(main).toBeVisible()
  await page.emulateMedia({ media: 'print' })
  await expect(main).toBeHidden()
  const cards = page.locator('.page:not(.covered) .card')
  const end = (await cards.last().boundingBox())!
  expect(end.y).toBeGreaterThan(812)
  expect(await page.evaluate(() => document.documentElement.scrollHeight)).toBeGreaterThan(end.y + end.height)
})

test("in colours of the user's own, an empty box has no tick", async ({ phone, page }) => {
  await phone.signIn(cast.provinceManager)
  await page.emulateMedia({ forcedColors: 'active' })
  const tick = () =>
    page
      .locator('.van-checkbox__icon .van-icon')
      .first()
      .evaluate(icon => getComputedStyle(icon, '::before').visibility)
  await expect.poll(tick).toBe('hidden')
  await phone.page.getByRole('checkbox').first().click()
  await expect.poll(tick).toBe('visible')
})
