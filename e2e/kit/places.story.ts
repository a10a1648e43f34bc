import { cast, expect, spare, test, today } from '@e2e/support'

test('a visit’s track arrives until the day or the session ends', async ({ phone, page, backend, clock }) => {
  spare(['lost', 'once'], 'counts its own requests')
  const reports: number[] = []
  page.on(
    'response',
    answer => answer.url().includes('position/upload/spot') && reports.push(answer.status()),
  )
  await phone.simulate({ position: { longitude: 121.47, latitude: 31.23 } })
  await phone.signIn(cast.salesperson)

  await phone.relaunch('/gallery/index', { component: 'positionReports', state: 'track of a visit' })
  const track = page.getByRole('switch')
  await track.click()
  await phone.expectToast('定位开始')
  await expect(track).toBeChecked()
  await expect.poll(() => reports).toEqual([200])
  await clock.pass(40_000)
  await expect.poll(() => reports).toEqual([200, 200])
  await clock.set(`${today} 23:59:30`)
  await clock.pass(60_000)
  await expect(track).not.toBeChecked()

  await track.click()
  await expect(track).toBeChecked()
  await backend.revoke()
  await clock.pass(40_000)
  await expect(track).not.toBeChecked()
  const last = reports.length
  await clock.pass(90_000)
  expect(reports.length).toBe(last)
})

test('of many places, a map draws the marks around its view', async ({ page }) => {
  await page.goto('/#/gallery/index?component=MapView&state=resources')
  const crowds = page.locator('.cluster')
  for (const number of ['8', '2']) await crowds.filter({ hasText: number }).first().click()
  await expect(crowds).toHaveCount(0)
  const places = 30
  expect(await page.locator('.map-mark').count()).toBeLessThan(places / 2)
})
