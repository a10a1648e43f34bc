import type { Page } from '@playwright/test'
import { cast, expect, test, type Backend } from '@e2e/support'

/** Lets the time pass until the started app asks for updates. */
async function waitForCheck(page: Page, version: string) {
  await expect(page.getByRole('heading', { name: 'Korvel卡车商家版' })).toBeVisible()
  const check = page.waitForRequest(new RegExp(`pkg/check\\?version=${version}&`))
  await page.clock.fastForward(70_000)
  await check
}

async function acceptUpdate(page: Page, backend: Backend, release: string) {
  await backend.open(`release?${release}`)
  await page.goto('/#/pages/login/index')
  await waitForCheck(page, '1.0.0')
  await expect(page.getByRole('dialog')).toContainText('发现新版本')
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByRole('progressbar', { name: '新功能即将送达...' })).toBeAttached()
}

test('a new version arrives by itself', async ({ page, backend }) => {
  let starts = 0
  page.on('load', () => starts++)
  await acceptUpdate(page, backend, 'version=1.0.1')
  await expect.poll(() => starts).toBe(2)
  await waitForCheck(page, '1.0.1')
  await expect(page.getByRole('dialog')).toBeHidden()
})

test('a package that was changed on its way is refused', async ({ phone, page, backend }) => {
  await acceptUpdate(page, backend, 'version=1.0.1&tampered=1')
  await phone.expectToast('安装更新失败')
  await expect(page.getByRole('progressbar')).toBeHidden()
  await page.reload()
  await waitForCheck(page, '1.0.0')
})

test('a push message reaches the phone of a signed-in user', async ({ phone, backend }) => {
  await phone.signIn(cast.salesperson)
  await expect(async () => {
    await backend.open(`push?memberId=${cast.salesperson.memberId}&path=/pages/my/settings/index`)
    expect(await phone.stored('pushClickTypeUrlPayload')).toContain('/pages/my/settings/index')
  }).toPass()
})
