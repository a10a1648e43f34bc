import { toBuffer } from 'qrcode'
import { cast, expect, photo, test } from '@e2e/support'

test("a user scans another screen's code, and signs in there", async ({ phone, page, context }) => {
  const screen = await context.newPage()
  await screen.goto('/shopApiPrefix/development/screen')
  const code = (await screen.getByText('二维码内容').textContent())!.split('：')[1]

  await phone.signIn(cast.serviceAdvisor)
  await page.getByRole('tab', { name: '我的' }).click()
  await phone.addPhoto('扫一扫', { ...photo, buffer: await toBuffer(code) })
  await expect(page.getByRole('heading', { name: '授权登录' })).toBeVisible()
  await expect(screen.getByText('已扫码')).toBeVisible()

  await page.getByRole('button', { name: '确认授权' }).click()
  await phone.expectToast('授权成功')
  await expect(screen.getByText('已登录 林晓航')).toBeVisible()
  await expect(page.getByRole('heading', { name: '授权登录' })).toBeHidden()
})
