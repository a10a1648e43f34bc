import { hold } from '@e2e/runtime/slowServer'
import { cast, expect, spare, test } from '@e2e/support'

test('the knowledge app opens at the second try, and its back bar leads home', async ({ phone, page }) => {
  spare(['lost', 'once'], 'makes a try fail itself')
  spare('away', 'whoever comes back needs no other try')
  await page.route('**/quillet.zip', route => route.abort(), { times: 1 })
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/quillet/index')
  await phone.answer('下载更新包失败', '知道了')
  await phone.tap('重试')
  for (const step of ['下载更新包成功', '解压更新包成功', '保存版本号成功'])
    await phone.answer(step, '知道了')
  await expect(page.frameLocator('iframe').getByText('维修手册')).toBeVisible()
  await phone.tap('返回')
  await phone.expectPage('/pages/index')
})

test('left during the download, it opens nothing over the home page', async ({ phone, page }) => {
  spare('once', 'waits for a download that comes')
  const download = await hold(page, 'quillet.zip')
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/quillet/index')
  await expect(phone.text('正在下载更新包...')).toBeVisible()
  await phone.pressBack()
  await phone.expectPage('/pages/index')
  await download.release()
  await expect.poll(() => phone.stored('quillet_h5_version')).toBe('1.0.0')
  await expect(phone.dialog('更新包')).toHaveCount(0)
  await expect(page.locator('iframe')).toHaveCount(0)
})
