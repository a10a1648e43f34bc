import { expect, signIn, test, toastOf } from '@e2e/support'

test('a visit’s track arrives until the day or the session ends', async ({ page, backend }) => {
  const reports: number[] = []
  page.on(
    'response',
    answer => answer.url().includes('position/upload/spot') && reports.push(answer.status()),
  )
  const position = JSON.stringify({ position: { longitude: 121.47, latitude: 31.23 } })
  await page.addInitScript(text => localStorage.setItem('simulation', text), position)
  await signIn(page, backend, '13800138001')
  await expect(page).toHaveURL(/pages\/index/)

  const tonight = new Date()
  tonight.setHours(23, 58, 30)
  await page.clock.install({ time: tonight })
  await page.goto('/#/gallery/index?component=positionReports&state=track+of+a+visit')
  const track = page.getByRole('switch')
  await track.click()
  await expect(toastOf(page)).toHaveText('定位开始')
  await expect(track).toBeChecked()
  await expect.poll(() => reports).toEqual([200])
  await page.clock.runFor(40_000)
  await expect.poll(() => reports).toEqual([200, 200])
  await page.clock.runFor(60_000)
  await expect(track).not.toBeChecked()

  await track.click()
  await expect(track).toBeChecked()
  await backend.revoke()
  await page.clock.runFor(40_000)
  await expect(page).toHaveURL(/login/)
  const last = reports.length
  await page.clock.runFor(90_000)
  expect(reports.length).toBe(last)
})
