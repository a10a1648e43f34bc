import { cast, expect, test } from '@e2e/support'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'

const toPhotos = { id: demoOrderId('rescueRepairs'), urlType: 'OUT_REPAIR' } as const

test('on a computer, what lies over a page is as wide as the page', async ({ phone, page }) => {
  await page.setViewportSize({ width: 1280, height: 800 })
  await phone.signIn(cast.engineer, '/serviceStation/serviceOrder/rescueImg', toPhotos)
  const paper = (await page.locator('#app').boundingBox())!
  expect(paper).toMatchObject({ x: 400, width: 480 })
  await phone.button('添加照片').first().click()
  await expect(phone.dialog('从相册选择')).toBeVisible()
  expect(await phone.dialog('从相册选择').boundingBox()).toMatchObject({ x: 400, width: 480 })
})
