import { cast, expect, spare, test } from '@e2e/support'

test('a photo that the network lost is sent again, and shows where', async ({ phone, page }) => {
  spare('once', 'a photo without an address says so')
  const position = { longitude: 116.39, latitude: 39.9 }

  await phone.signIn(cast.serviceAdvisor)
  await expect(page.getByText('岚川销售服务中心')).toBeVisible()
  await page.goto('/#/gallery/index?component=uploadPhotos&state=empty')
  await phone.simulate({ position, upload: 'lost' })
  await phone.addPhoto()
  await phone.expectToast('上传照片失败，请稍后重试')

  await phone.simulate({ position })
  await page.getByRole('button', { name: '重新上传' }).click()
  const tile = page.getByRole('button', { name: '照片 1' })
  await tile.click()
  const address = await page.locator('.van-image-preview img').getAttribute('src')
  expect(await (await page.request.get(address!)).text()).toContain('北京市')
  await phone.pressBack()
  await expect(page.locator('.van-image-preview')).toBeHidden()
  await expect(tile).toBeVisible()
})

test('a recording plays to its end, and can be heard again', async ({ page }) => {
  await page.goto('/#/gallery/index?component=AudioPlayer&state=short')
  const player = page.getByRole('region', { name: '拜访录音' })
  await expect(player).toContainText('00:0000:01')
  await player.getByRole('button', { name: '播放' }).click()
  const events = page.getByLabel('events')
  await expect(events).toHaveText('update:play trueupdate:play false')
  await expect(player).toContainText('00:0100:01')
  await expect(player.getByRole('slider')).toHaveAttribute('aria-valuenow', '100')
  await player.getByRole('button', { name: '播放' }).click()
  await expect(events).toContainText('falseupdate:play true') // by now it may have ended again
})

test('a recording that the network lost can be heard at the next tap', async ({ phone, page }) => {
  const second = Buffer.alloc(8044, 128)
  second.write(
    'RIFF\x64\x1f\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0\x40\x1f\0\0\x40\x1f\0\0\x01\0\x08\0data\x40\x1f\0\0',
    'latin1',
  )
  let isDown = true
  await page.route('**/missing.mp3', route =>
    isDown ? route.abort() : route.fulfill({ contentType: 'audio/wav', body: second }),
  )
  await page.goto('/#/gallery/index?component=AudioPlayer&state=broken')
  await phone.tap('播放')
  await phone.expectToast('加载失败')
  isDown = false
  await phone.tap('播放')
  await expect(page.getByRole('slider')).toHaveAttribute('aria-valuenow', '100')
})
