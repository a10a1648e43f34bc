/*
 * Runs `useClockPlace` in a mounted page with a fixed measured point and replaces the answer of
 * the address lookup. One test checks how the address is put together, the other what the user is
 * told when the request fails.
 */
import { expect, test } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { useClockPlace } from './clockPlace'

/** Returns the place of a clock-in, as found for a measured point. */
async function clockPlace() {
  await signInAs(cast.engineer)
  let locate!: ReturnType<typeof useClockPlace>
  await mountPage(() => {
    // The function is created during rendering because it calls `usePage`, and a second render
    // keeps the first one.
    locate ??= useClockPlace({ measure: async () => ({ longitude: 120, latitude: 30 }) })
    return null
  })
  return locate()
}

// An empty list stands for a missing district. Then 南城街道 is put before the street 环城西路20号, whereas
// with 西湖区 the township is not added again.
test.each([
  ['浙江省', '杭州市', '西湖区', '北山街道', '330106', '北山街道环城西路20号'],
  ['广东省', '东莞市', [], '南城街道', '441900', '南城街道环城西路20号'], // its code names no town
])('a clock in %s %s %s %s keeps what its district leaves out', async (...parts) => {
  const [province, city, district, township, adcode, address] = parts
  const formatted_address = `${province}${city}${district}${township}环城西路20号`
  const addressComponent = { country: '中国', province, city, district, township, adcode }
  const answer = { infocode: '10000', regeocode: { formatted_address, addressComponent } }
  intercept(url => (url.includes('Regeo') ? Response.json(answer) : undefined))
  expect(await clockPlace()).toMatchObject({ area: adcode, address, location: formatted_address })
})

test('whoever has no line hears that there is no clock-in', async () => {
  intercept(url => (url.includes('Regeo') ? Promise.reject(new TypeError('no line')) : undefined))
  // The toast shows the default text for failures, not the error's own "no line".
  expect([await clockPlace(), shownToast.value?.message]).toEqual([undefined, '定位失败!'])
})
