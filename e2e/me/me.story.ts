import { cast, expect, photo, test } from '@e2e/support'

test("a user scans another screen's code, and signs in there", async ({ phone, page, context }) => {
  const screen = await context.newPage()
  await screen.goto('/shopApiPrefix/development/screen')
  const code = (await screen.getByRole('img').getAttribute('src'))!.split(',')[1]

  await phone.signIn(cast.serviceAdvisor)
  await page.getByRole('tab', { name: '我的' }).click()
  await phone.addPhoto('扫一扫', { ...photo, buffer: Buffer.from(code, 'base64') })
  await expect(page.getByRole('heading', { name: '授权登录' })).toBeVisible()
  await expect(screen.getByText('已扫码')).toBeVisible()

  await page.getByRole('button', { name: '确认授权' }).click()
  await phone.expectToast('授权成功')
  await expect(screen.getByText('已登录 林晓航')).toBeVisible()
  await expect(page.getByRole('heading', { name: '授权登录' })).toBeHidden()
})
