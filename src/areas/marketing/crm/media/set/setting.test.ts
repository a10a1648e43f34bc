/*
 * Tests the settings and the credentials page where work could be lost or wrongly kept: after a
 * failed load, after the phone has ended the app, and after the month has closed. Recognition gets
 * a made-up reply, so the rows and their values are known.
 */
import { expect, test, vi } from 'vitest'
import { configSave } from '@/api/marketing/media'
import { t } from '@/locale'
import { pressBack } from '@/runtime/stack'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { breakDown, intercept, signInAs } from '@server/testing'
import { endApp, mountPage } from '@/testing/page'
import Credential from './credential.vue'
import Setting from './setting.vue'

test("settings that have failed to load can't be saved over", async () => {
  await signInAs(cast.salesperson)
  breakDown()
  const page = await mountPage(Setting)
  await page.shows('加载失败')
  expect(page.texts('button')).not.toContain('保存')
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
  // One recognised item fills three inputs: title, date and play count.
  await expect.poll(() => page.findAll('input').length).toBe(3)
  await page.findAll('input')[2].setValue('2600')
  await endApp()

  const inputs = async (time: string) =>
    (await mountPage(Credential, { time })).findAll('input').map(one => one.element.value)
  // What was kept belongs to its month: February stays empty, while March brings back the
  // corrected 2600 instead of the recognised 2400.
  expect(await inputs('2026-02')).toEqual([])
  expect(await inputs('2026-03')).toEqual(['换电只要五分钟', '2026-03-11', '2600'])
})

test('credentials that their month no longer takes are left without a question', async () => {
  // On 31 March, February is still last month and takes credentials. Fifteen minutes later it is
  // April, and February is two months back.
  vi.setSystemTime('2026-03-31 23:50')
  await signInAs(cast.salesperson)
  await configSave({ platform: '抖音', mediaName: '陈立', uploadUrl: demoPhoto('主页'), yearMonth: '2026-3' })
  intercept(url =>
    url.includes('ai-recognition')
      ? Response.json([{ name: '换电只要五分钟', publishTime: '2026-02-11', playCount: 2400 }])
      : undefined,
  )
  const page = await mountPage(Credential, { time: '2026-02' })
  await page.tap('ai识别')
  // The inputs appear only after recognition has answered, so wait for the third before writing
  // into it.
  await (await vi.waitUntil(() => page.findAll('input').at(2)))!.setValue('2600')
  vi.setSystemTime('2026-04-01 00:05')
  await page.tap('提交')
  await page.tap('确认')
  await page.shows('只能上传当前月或上个月的凭证')
  await page.shows(t('record.ended'))
  // The corrected count was never accepted, yet no question may hold the user back, as it can't be
  // sent any more.
  expect(pressBack()).toBe(false)
})
