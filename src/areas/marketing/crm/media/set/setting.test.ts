import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { endApp, mountPage } from '@/testing/page'
import Credential from './credential.vue'
import Setting from './setting.vue'

test("settings that have failed to load can't be saved over", async () => {
  await signInAs(cast.salesperson)
  intercept(() => Response.json({}, { status: 500 }))
  const page = await mountPage(Setting)
  await page.shows('加载失败')
  expect(page.findAll('button').map(one => one.text())).not.toContain('保存')
})

test("a month's corrected credentials are there again after the phone has ended the app", async () => {
  await signInAs(cast.salesperson)
  intercept(url =>
    url.includes('ai-recognition')
      ? Response.json([{ name: '换电只要五分钟', publishTime: '2026-03-11', playCount: 2400 }])
      : undefined,
  )
  const page = await mountPage(Credential, { time: '2026-03' })
  await page.tap('ai识别')
  await expect.poll(() => page.findAll('input').length).toBe(3)
  await page.findAll('input')[2].setValue('2600')
  await endApp()

  const inputs = async (time: string) =>
    (await mountPage(Credential, { time })).findAll('input').map(one => one.element.value)
  expect(await inputs('2026-02')).toEqual([])
  expect(await inputs('2026-03')).toEqual(['换电只要五分钟', '2026-03-11', '2600'])
})
