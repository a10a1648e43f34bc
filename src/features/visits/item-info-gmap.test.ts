import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { simulate } from '@/device/platform'
import { storage } from '@/device/storage'
import LocateButton from '@/kit/places/LocateButton.vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage, switchApps } from '@/testing/page'
import { foreignAddress, type WorldAddress } from '@/services/worldAddress'
import { loadCountries } from '@/utils/countries'
import { cast } from '@server/core/cast'
import { person } from '@server/testing'
import ItemInfoGmap from './item-info-gmap.vue'

it.each([
  [
    '哈萨克斯坦',
    '阿拉木图州',
    '塔尔加尔',
    '哈萨克斯坦阿拉木图州塔尔加尔阿拜大街52号',
    'KAZ ALM 阿拜大街52号',
  ],
  ['尼日利亚', '拉各斯州', '拉各斯', '12 Marina, 拉各斯, 拉各斯州, 尼日利亚', 'NGA LA 12 Marina'],
  ['德国', [], 'Neuss (Rh.)', 'Hafen 1, Neuss (Rh.), 德国', 'DEU  Hafen 1'],
  ['某国', '某州', [], '某国某州1号', '-  1号'],
])('reads an address in %s, %s', async (country, province, city, formatted_address, expected) => {
  const addressComponent = { country, province, city, district: [] as [] }
  const place = { formatted_address, addressComponent, longitude: 1, latitude: 1 } as any
  const address = foreignAddress(place, await loadCountries())
  expect(`${address.province} ${address.city} ${address.address}`).toBe(expected)
  expect(address).toMatchObject({ provinceName: country, area: '', fullAddress: formatted_address })
})

beforeEach(() => storage.set('Token', person(cast.salesperson).session.access_token))

async function mountRows(address: WorldAddress, valueItem = {}) {
  const record = reactive(address)
  await loadCountries()
  const page = await mountPage(() => h(ItemInfoGmap, { address: record, valueItem }))
  const tap = async (text: string) => {
    const found = page.findAll('.row, [role=option], button').find(one => one.text().startsWith(text))
    await found!.trigger('click')
    await flushPromises()
  }
  return { page, record, tap }
}

test('the phone fills the address, in China with the district before the street', async () => {
  simulate({ position: { longitude: 121.47, latitude: 31.23 } })
  const { record } = await mountRows({ province: 'KAZ', address: 'old' }, { isGetNowLocation: true })
  await expect.poll(() => record.province).toBe('CHN')
  expect(record).toMatchObject({
    city: '31',
    cityName: '上海市',
    areaName: '市辖区',
    address: '黄浦区南京东路街道人民大道200号',
    fullAddress: '上海市市辖区黄浦区 南京东路街道人民大道200号',
  })
})

test.each([
  [{}, 'CHN'],
  [{ address: '东门' }, undefined],
])('an address that has %j is located when the user is back: %s', async (typed, province) => {
  simulate({ position: 'refused' })
  const { page, record } = await mountRows({}, { isGetNowLocation: true })
  const isBusy = () => page.getComponent(LocateButton).props('busy')
  await expect.poll(isBusy).toBe(false)
  Object.assign(record, typed)
  simulate({ position: { longitude: 121.47, latitude: 31.23 } })
  await switchApps()
  await expect.poll(isBusy).toBe(false)
  expect(record.province).toBe(province)
})

/** A phone that is located only when the returned function is called. */
function searchSlowly() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  simulate({ position: { longitude: 121.47, latitude: 31.23, after: 500 } })
  return async () => {
    await vi.advanceTimersByTimeAsync(500)
    vi.useRealTimers()
  }
}

test('a country that is chosen while the phone searches stays', async () => {
  const find = searchSlowly()
  const { page, record, tap } = await mountRows({}, { isGetNowLocation: true })
  await tap('国家')
  await tap('蒙古')
  await find()
  await expect.poll(() => page.getComponent(LocateButton).props('busy')).toBe(false)
  expect(record).toMatchObject({ province: 'MNG', address: '' })
})

test.each([{ address: '东门' }, { area: '', areaName: '浦东' }])(
  'what is typed while the phone searches stays, and the rest is filled: %j',
  async typed => {
    const find = searchSlowly()
    const { record } = await mountRows({}, { isGetNowLocation: true })
    Object.assign(record, typed)
    await find()
    await expect.poll(() => record.province).toBe('CHN')
    expect(record).toMatchObject({
      areaName: '市辖区',
      address: expect.stringContaining('人民大道'),
      ...typed,
    })
  },
)

test('another country takes state, city and street away; the same one takes nothing', async () => {
  const { record, tap } = await mountRows({ address: '1号' })
  await tap('州/省份')
  expect(shownToast.value?.message).toBe('请先选择国家')
  await tap('国家')
  await tap('哈萨克斯坦')
  await tap('州/省份')
  await tap('阿拉木图州')
  expect(record).toMatchObject({ province: 'KAZ', city: 'ALM', cityName: '阿拉木图州', address: '' })
  Object.assign(record, { areaName: '塔尔加尔', address: '2号' })
  await tap('国家')
  await tap('哈萨克斯坦')
  expect(record).toMatchObject({ city: 'ALM', areaName: '塔尔加尔', address: '2号' })
  await tap('国家')
  await tap('蒙古')
  expect(record).toMatchObject({ province: 'MNG', city: '', areaName: '', address: '' })
})
