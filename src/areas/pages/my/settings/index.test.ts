/*
 * Runs the update check on the settings page with a simulated installed version and a mocked
 * server answer. The cases are an equal or older offer, a newer one, and no offer at all.
 */
import { expect, it, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { mountPage, testRouter } from '@/testing/page'
import Settings from './index.vue'

async function check(installed: string, offered?: string) {
  simulate({ version: installed })
  // Without an offered version this is undefined, and JSON then leaves data out of the answer.
  const data = offered && { version: offered, type: 'HOT', downloadURL: 'https://update.example/app.zip' }
  // Makes a new Response for each request, as the body of one can be read only once.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ code: 10001, data }))
  const page = await mountPage(Settings)
  const row = page.findAll('.van-cell').find(cell => cell.text().includes('检查更新'))!
  expect(row.text()).toContain(`当前版本 ${installed}`)
  await row.trigger('click')
  return { page, row }
}

it.each([
  ['2.3.1', '2.3.1'],
  ['2.4.0', '2.3.9'],
])('finds %s up to date when %s is offered', async (installed, offered) => {
  const { row } = await check(installed, offered)
  await expect.poll(() => row.text()).toContain(`已是最新版本 ${installed}`)
})

it('leads to a newer version', async () => {
  // Compared as text, 2.10.0 would come before 2.3.1. The parts have to be compared as numbers,
  // where 10 is more than 3.
  await check('2.3.1', '2.10.0')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/my/settings/upgradecheck')
  expect(testRouter.currentRoute.value.query).toMatchObject({ version: '2.10.0', forceUpdate: 'false' })
})

it('says when the server has no answer', async () => {
  const { page, row } = await check('2.3.1')
  await page.shows('检查更新失败')
  expect(row.text()).toContain('当前版本 2.3.1')
})
