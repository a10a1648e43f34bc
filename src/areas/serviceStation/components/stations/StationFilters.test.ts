import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import type { DictItem } from '@/api/dictionary'
import type { StationSearchQuery } from '@/api/serviceStation/station'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import StationFilters from './StationFilters.vue'
import StationList from './StationList.vue'

async function mountFilters(assemblies: DictItem[] = []) {
  await signInAs(cast.stationManager)
  const query = ref<StationSearchQuery>({})
  const page = await mountPage({
    render: () =>
      h(StationFilters, {
        assemblies,
        equipment: [],
        modelValue: query.value,
        'onUpdate:modelValue': next => (query.value = next),
      }),
  })
  return { page, query }
}

test.each([
  ['浙江省 杭州市', undefined, '附近'],
  ['浙江省 杭州市 西湖区', '33 3301 330106', '西湖区'],
  ['浙江省 杭州市 西湖区 西湖区 全部城市', '33', '浙江省'],
  ['浙江省 杭州市 50km', '33 3301', '杭州市 50km'],
])('after the taps "%s" stations are sought in %s', async (taps, codes, header) => {
  const { page, query } = await mountFilters()
  const button = (text: string) => page.findAll('button').find(one => one.text() === text)
  for (const text of `附近 ${taps}`.split(' ')) {
    await (await vi.waitUntil(() => button(text))).trigger('click')
    await flushPromises()
  }
  const { provinceCode, cityCode, districtCode } = query.value
  expect([provinceCode, cityCode, districtCode].join(' ').trim() || undefined).toBe(codes)
  expect(page.get('[aria-expanded]').text()).toBe(header)
})

test('the panel opens with the abilities that are in force, not with ticks that were never confirmed', async () => {
  const { page, query } = await mountFilters([
    { dicCode: 1, dicValue: '动力电池' },
    { dicCode: 4, dicValue: '变速箱' },
  ])
  const ticked = () => page.texts('.filter-row ~ * [aria-pressed=true]')
  const toggle = () => page.findAll('.filter-row button').at(-1)!.trigger('click')
  await toggle()
  await page.tap('动力电池')
  await page.tap('确定')
  await toggle()
  await page.tap('变速箱')
  expect(ticked()).toEqual(['动力电池', '变速箱'])
  await toggle()
  await toggle()
  expect([ticked(), query.value.assemblyCode]).toEqual([['动力电池'], 1])
})

test('a radius that was chosen in one list of stations counts in the other, and none that was not', async () => {
  await signInAs(cast.stationManager)
  const source = async () => ({})
  async function open(firstRadius?: number) {
    const page = await mountPage({ render: () => h(StationList, { always: {}, source, firstRadius }) })
    await vi.waitUntil(() => page.find('article').exists())
    return page
  }
  const begins = async (firstRadius?: number) => (await open(firstRadius)).get('.filter-row button').text()
  expect([await begins(10_000), await begins()]).toEqual(['10km', '附近'])
  const page = await open()
  await page.tap('附近')
  await page.tap('10km')
  expect([await begins(), await begins(10_000), await begins()]).toEqual(['10km', '10km', '10km'])
})
