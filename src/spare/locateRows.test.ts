/*
 * Taps through the rows that find or choose a region, against a simulated phone. mountRow plays
 * the page: it keeps the region in a reactive record, passes it to the row and changes it when the
 * row raises an event. The text shown therefore follows the events, and `heard` holds their order.
 * Searches end some time after the tap, so the tests poll for the result.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { simulate } from '@/device/platform'
import { storage } from '@/device/storage'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { person } from '@server/testing'
import ItemInfoMap from './item-info-map.vue'
import ItemInfoNewmap from './item-info-newmap.vue'
import RegionRow from '@/features/visits/rows/RegionRow.vue'
import { emptyAddress } from '@/features/visits/visitRecord'

const shanghai = { longitude: 121.47, latitude: 31.23 }

// Each test starts signed in and with a position to find. A test that needs a refusal simulates it
// afterwards, before the tap.
beforeEach(() => {
  storage.set('Token', person(cast.salesperson).session.access_token)
  simulate({ position: shanghai })
})

/** Mounts the row on a page that stores what the row's events report. */
async function mountRow(row: typeof ItemInfoMap | typeof ItemInfoNewmap, given = {}) {
  const heard: string[] = []
  const record = reactive({
    cityValueName: ['江苏省', '南京市', '鼓楼区'],
    cityValueProp: '江苏省 南京市 鼓楼区',
  })
  // A test can replace the defaults above `given`, but not the listeners below it, which must keep
  // feeding the record.
  const props = {
    infoType: 'startProvince',
    infoIndex: 2,
    isGetNowLocation: false,
    ...given,
    onDelLocation() {
      heard.push('delLocation')
      Object.assign(record, { cityValueName: ['', '', ''], cityValueProp: '' })
    },
    onReturnLocation({ type, infoIndex, isOkCollect, location }: any) {
      // A missing isOkCollect or address leaves its place empty, so a region chosen by hand reads
      // "startProvince 2  110101 ", with two spaces inside and one at the end.
      heard.push(`${type} ${infoIndex} ${isOkCollect ?? ''} ${location.area} ${location.address}`)
      const { provinceName, cityName, areaName, cityValue } = location
      Object.assign(record, { cityValueName: [provinceName, cityName, areaName], cityValueProp: cityValue })
    },
    onLocationError: ({ errorType }: { errorType: true }) => heard.push(`locationError ${errorType}`),
  }
  // The record is read inside the render function, so a change to it gives the row new properties.
  const page = await mountPage(() => h(row as any, { ...props, ...record }))
  const locate = () => page.get('[aria-label=定位]').trigger('click')
  return { page, heard, locate, shown: () => page.get('.value').text() }
}

test('the phone’s place replaces the old one, once for two taps', async () => {
  const { heard, locate, shown } = await mountRow(ItemInfoNewmap)
  // The first tap isn't awaited, so the second one falls into the running search.
  void locate()
  await locate()
  // The taps alone clear nothing: the old region is still shown until the search has an answer.
  expect(shown()).toBe('江苏省 南京市 鼓楼区')
  await expect.poll(shown).toBe('上海市 市辖区 黄浦区')
  expect(heard).toEqual(['delLocation', 'startProvince 2 true 310101 南京东路街道人民大道200号'])
})

// With clearFirst the old region goes before the search, so a refusal leaves just the placeholder.
// Without it the region stays, and only ItemInfoMap reports the error to its page.
test.each([
  ['keeps the old place', ItemInfoNewmap, {}, [], '江苏省 南京市 鼓楼区'],
  ['has no place at a check-in', ItemInfoNewmap, { clearFirst: true }, ['delLocation'], '请选择省市区'],
  ['tells a planned visit', ItemInfoMap, {}, ['locationError true'], '江苏省 南京市 鼓楼区'],
])('after a refusal it %s', async (_, row, given, events, text) => {
  simulate({ position: 'refused' })
  const { heard, locate, shown } = await mountRow(row, given)
  await locate()
  await flushPromises()
  expect(shownToast.value?.message).toBe('未获得定位权限，请到系统设置中开启')
  expect([heard, shown()]).toEqual([events, text])
})

test('a chosen place has no street', async () => {
  const { page, heard } = await mountRow(ItemInfoMap, { isHint: true })
  await page.get('.row').trigger('click')
  await expect.poll(() => page.find('[role=dialog]').exists()).toBe(true)
  // Nothing is picked in the dialog before this tap, so the row reports the region on which the
  // dialog stands.
  await page.get('footer button').trigger('click')
  await flushPromises()
  expect(heard).toEqual(['startProvince 2  110101 '])
})

test('a place that was chosen while the phone searched stays', async () => {
  // The source hands its resolve to `arrive`, so the test decides when the search ends. Until the
  // row has called the source, `arrive` does nothing.
  let arrive = () => {}
  const source = () =>
    new Promise(
      resolve => (arrive = () => resolve({ code: 200, data: { area: '310101', cityValue: '上海市' } })),
    )
  const { page, heard, locate, shown } = await mountRow(ItemInfoNewmap, { isHint: true, source })
  await locate()
  await page.get('.row').trigger('click')
  await expect.poll(() => page.find('[role=dialog]').exists()).toBe(true)
  await page.get('footer button').trigger('click')
  await flushPromises()
  // The search answers only now, after the choice. Its region 310101 must be dropped, without a
  // delLocation or a second report.
  arrive()
  await flushPromises()
  expect([heard, shown()]).toEqual([['startProvince 2  110101 '], '北京市 市辖区 东城区'])
})

test('a planned visit without a place finds it itself', async () => {
  const onReturnLocation = vi.fn()
  // No region is given and nothing is tapped, so the row has to start the search when it is
  // mounted.
  await mountPage(() => h(ItemInfoMap, { infoType: 'tomorrowPlanProvince', onReturnLocation }))
  await expect.poll(() => onReturnLocation.mock.lastCall?.[0].location.area).toBe('310101')
})

test('a street typed while the phone was searching stays, until it is asked again', async () => {
  const point = reactive(emptyAddress())
  const page = await mountPage(() => h(RegionRow, { point, label: '开始地址', locateAtOnce: false }))
  const locate = () => page.get('[aria-label=定位]').trigger('click')
  // The tap isn't awaited, so the street below is typed before the position arrives.
  void locate()
  point.address = '3号门'
  await expect.poll(() => point.areaName).toBe('黄浦区')
  // The found place fills the region and positioningAddress, but doesn't overwrite the street
  // typed meanwhile.
  expect(point).toMatchObject({
    address: '3号门',
    positioningAddress: '上海市市辖区黄浦区 南京东路街道人民大道200号',
  })
  // This search starts after the typing, so its street may replace the typed one.
  await locate()
  await expect.poll(() => point.address).toBe('南京东路街道人民大道200号')
})
