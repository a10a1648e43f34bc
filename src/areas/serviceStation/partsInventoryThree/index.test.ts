/*
 * Checks on the mounted page that a truck model chosen in the filter survives a switch to another
 * app. The interceptor notes the model code of each stock request and answers with an empty list,
 * so the requests themselves show what was searched for.
 */
import { expect, test, vi } from 'vitest'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { mountPage, switchApps } from '@/testing/page'
import Stock from './index.vue'

test('the truck models that the stock is searched for stay after a look at another app', async () => {
  await signInAs(cast.stationManager)
  const asked: unknown[] = []
  intercept((url, { body }) => {
    if (!url.includes('getPartsInventoryListThree')) return
    asked.push(JSON.parse(String(body)).matchTruckModelCode)
    return Response.json({ code: 0, data: { list: [], total: 0 } })
  })
  const page = await mountPage(Stock)
  await page.tap('筛选')
  const models = () =>
    page
      .findAll('fieldset')
      .find(one => one.text().startsWith('使用车型'))
      ?.find('button')
  await (await vi.waitUntil(() => models()?.exists() && models()!)).trigger('click')
  await page.tap('确认')
  await expect.poll(() => asked).toHaveLength(2)
  await switchApps()
  await expect.poll(() => asked).toHaveLength(3)
  // First load, confirmed filter, return to the app: the third request must repeat the number of
  // the second.
  expect(asked).toEqual(['', expect.any(Number), asked[1]])
})
