import { expect, onTestFinished, test, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { cast } from '@server/core/cast'
import { http, intercept, signInAs } from '@server/testing'
import { mountPage, switchApps } from '@/testing/page'
import TripManage from './TripManage.vue'

test('who has signed in signs out next, although he has looked at another app meanwhile', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  onTestFinished(() => simulate({ position: undefined }))
  await signInAs(cast.salesperson)
  const page = await mountPage(TripManage)
  let isLate = false
  intercept(async (url, call) => {
    if (!isLate || !url.includes('init-calendar')) return
    isLate = false
    const before = await http(url, call)
    await vi.waitFor(() => expect(page.text()).toContain('打卡成功'))
    return before
  })
  await expect.poll(() => page.findAll('button').map(one => one.text())).toContain('签到')
  isLate = true
  await switchApps()
  await page.tap('签到')
  await expect.poll(() => page.findAll('button').map(one => one.text())).toContain('签退')
})

test('who signs in before the clock kinds have come need not tap again', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  onTestFinished(() => simulate({ position: undefined }))
  await signInAs(cast.salesperson)
  let arrive = () => {}
  intercept(async url => {
    if (url.includes('sign-up-config-list')) await new Promise<void>(resolve => (arrive = resolve))
  })
  const page = await mountPage(TripManage)
  await expect.poll(() => page.findAll('button').map(one => one.text())).toContain('签到')
  await page.tap('签到')
  arrive()
  await expect.poll(() => page.text()).toContain('打卡成功')
})
