/*
 * Checks that the upgrade page opens a download address only if it matches the offer stored by the
 * last check. Both tests store that offer before they mount the page with a query and press its
 * button.
 */
import { expect, it, vi } from 'vitest'
import { storage } from '@/device/storage'
import { mountPage } from '@/testing/page'
import { simulate } from '@/device/platform'
import upgradecheck from './upgradecheck.vue'

const offered = { version: '2.0.0', type: 'COMPLETE', downloadURL: 'https://updates.example/shop.apk' }

async function update(query: Record<string, string>) {
  const page = await mountPage(upgradecheck, query)
  await page.get('main button').trigger('click')
  return page
}

it('opens the package that the last check offered', async () => {
  simulate({ platform: 'android' })
  storage.set('lastTimeOfCheckUpgradeData', offered)
  // Replaces the opening of a window, so that the test only records the address.
  const opened = vi.spyOn(globalThis, 'open').mockReturnValue(null)
  const page = await update(offered)
  expect(page.text()).toContain('已有新版本：Korvel卡车2.0.0')
  await page.get('.van-dialog__confirm').trigger('click')
  await expect.poll(() => opened).toHaveBeenCalledWith(offered.downloadURL)
})

it('refuses the address that a link brings along', async () => {
  storage.set('lastTimeOfCheckUpgradeData', offered)
  // Differs from the stored offer in nothing but the address, so that alone must prevent the
  // dialog.
  const page = await update({ ...offered, downloadURL: 'https://elsewhere.example/bad.apk' })
  expect(page.find('.van-dialog').exists()).toBe(false)
  expect(page.text()).toContain('更新失败，请退出页面重试')
})
