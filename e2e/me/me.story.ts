import { toBuffer } from 'qrcode'
import { expect, signIn, test, toastOf } from '@e2e/support'

test("a user scans another screen's code, and signs in there", async ({ page, backend, context }) => {
  const screen = await context.newPage()
  await screen.goto('/shopApiPrefix/development/screen')
  const code = (await screen.getByText('二维码内容').textContent())!.split('：')[1]

  await signIn(page, backend, '13800138000')
  await page.getByRole('tab', { name: '我的' }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '扫一扫' }).click()
  await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer: await toBuffer(code) })
  await expect(page.getByRole('heading', { name: '授权登录' })).toBeVisible()
  await expect(screen.getByText('已扫码')).toBeVisible()

  await page.getByRole('button', { name: '确认授权' }).click()
  await expect(toastOf(page)).toHaveText('授权成功')
  await expect(screen.getByText('已登录 林晓航')).toBeVisible()
  await expect(page.getByRole('heading', { name: '授权登录' })).toBeHidden()
})
