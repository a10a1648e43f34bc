import { expect, test, vi } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { playMap, signInAs } from '@server/testing'
import AddressSearch from './AddressSearch.vue'

test.each([
  ['浙江省', '宁波市', '北仑区', ['33', '3302', '330206']],
  ['上海市', '上海市', '浦东新区', ['31', '3101', '310115']],
  // A county, which isn't in the municipality's first entry.
  ['重庆市', '重庆市', '云阳县', ['50', '5002', '500235']],
  // A district that the table lacks.
  ['浙江省', '宁波市', '高新区', ['33', '3302', '']],
])('finds a place in %s %s %s', async (pname, cityname, adname, codes) => {
  await signInAs(cast.salesperson)
  const named = { id: 'B1', name: '恒远物流园', address: '港城大道88号', location: '121.47,31.23' }
  const pois = [{ ...named, pname, cityname, adname }]
  playMap(pois)
  const chosen = vi.fn()
  const page = await mountPage({
    components: { AddressSearch },
    template:
      '<button @click="$refs.it.search({ address: `恒远` })">搜索</button><AddressSearch ref="it" @choose="chosen" />',
    setup: () => ({ chosen }),
  })
  await page.tap('搜索')
  await (await vi.waitUntil(() => page.findAll('[role=option]').at(-1))).trigger('click')
  await expect.poll(() => chosen).toHaveBeenCalled()
  const [{ province, city, area, ...place }] = chosen.mock.calls[0]
  expect([province, city, area]).toEqual(codes)
  expect(place).toMatchObject({ longitude: 121.47, latitude: 31.23, address: '港城大道88号' })
})

test('what the region has comes first, and each place says its town', async () => {
  await signInAs(cast.salesperson)
  playMap()
  const typed = { provinceName: '海南省', cityName: '海口市', areaName: '龙华区', address: '物流园' }
  const page = await mountPage({
    components: { AddressSearch },
    template: '<button @click="$refs.it.search(typed)">搜索</button><AddressSearch ref="it" />',
    setup: () => ({ typed }),
  })
  await page.tap('搜索')
  await page.shows('北京市东城区东华门街道')
  expect(page.get('[role=option]').text()).toContain('海南省海口市龙华区金贸街道国贸路')
})
