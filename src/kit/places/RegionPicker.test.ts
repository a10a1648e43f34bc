import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import type { Region } from '@/utils/regions'
import RegionPicker from './RegionPicker.vue'

test('cities that fail to load are asked for again by the next tap, and never those of another province', async () => {
  const named = (name: string): Region => ({ code: name, name })
  let isDown = false
  const source = async (parent?: Region) => {
    if (isDown) throw new Error('网络繁忙')
    return parent ? [named(`${parent.name}市`)] : [named('甲'), named('乙')]
  }
  const choose = vi.fn()
  const props = { levels: 2 as const, source, onChoose: choose }
  const page = await mountPage({ render: () => h(RegionPicker, props) })
  await page.findComponent(RegionPicker).vm.open()
  await flushPromises()
  isDown = true
  const wheels = page.findComponent({ name: 'van-picker' })
  wheels.vm.$emit('change', { columnIndex: 0, selectedOptions: [named('乙')] })
  await flushPromises()
  isDown = false
  await page.tap('确定')
  expect(choose).not.toHaveBeenCalled()
  await page.tap('确定')
  expect(choose.mock.lastCall![0]).toEqual([named('乙'), named('乙市')])
})

test.each(['/test', '/digitalMarketing/recommend/eleIndex'])(
  'whoever waits for the regions sees that they are on their way, at %s',
  async path => {
    let bring!: (regions: Region[]) => void
    const regions = new Promise<Region[]>(resolve => (bring = resolve))
    const page = await mountPage({ render: () => h(RegionPicker, { source: () => regions }) })
    Object.assign(page.page.route, { path })
    const opened = page.findComponent(RegionPicker).vm.open()
    await page.shows('获取地区...')
    bring([{ code: '33', name: '浙江省' }])
    await opened
    await page.shows('请选择省市区')
    expect(page.text()).not.toContain('获取地区...')
  },
)
