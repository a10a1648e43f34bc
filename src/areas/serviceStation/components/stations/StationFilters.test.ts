import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import type { StationSearchQuery } from '@/api/serviceStation/station'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import StationFilters from './StationFilters.vue'

test.each([
  ['浙江省 杭州市', undefined, '附近'],
  ['浙江省 杭州市 西湖区', '33 3301 330106', '西湖区'],
  ['浙江省 杭州市 西湖区 西湖区 全部城市', '33', '浙江省'],
  ['浙江省 杭州市 50km', '33 3301', '杭州市'],
])('after the taps "%s" stations are sought in %s', async (taps, codes, header) => {
  await signInAs(cast.stationManager)
  const query = ref<StationSearchQuery>({})
  const page = await mountPage({
    render: () =>
      h(StationFilters, {
        assemblies: [],
        equipment: [],
        modelValue: query.value,
        'onUpdate:modelValue': next => (query.value = next),
      }),
  })
  const button = (text: string) => page.findAll('button').find(one => one.text() === text)
  for (const text of `附近 ${taps}`.split(' ')) {
    await (await vi.waitUntil(() => button(text))).trigger('click')
    await flushPromises()
  }
  const { provinceCode, cityCode, districtCode } = query.value
  expect([provinceCode, cityCode, districtCode].join(' ').trim() || undefined).toBe(codes)
  expect(page.get('[aria-expanded]').text()).toBe(header)
})
