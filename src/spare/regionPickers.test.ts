import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, type Component } from 'vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { loadRegions, regionsWithin, type Region } from '@/utils/regions'
import PickCity from '@/kit/presets/pickers/pick-city.vue'
import PickRegions from './pick-regions.vue'
import RegionPicker from '@/kit/places/RegionPicker.vue'

/** The picker around a word on a page, opened by a tap on it. */
async function openPicker(picker: Component, props: Record<string, unknown> = {}) {
  await loadRegions()
  const heard: string[] = []
  const hear = (regions: Region[]) => heard.push(regions.map(region => region?.code).join(' '))
  const event = picker === RegionPicker ? 'onChoose' : 'onGetRegion'
  const page = await mountPage(() => h(picker, { ...props, [event]: hear }, () => h('b')))
  await page.get('b').trigger('click')
  await flushPromises()
  const confirm = () => page.get('footer button').trigger('click').then(flushPromises)
  const turnTo = async (name: string) => {
    const entry = page.findAll('.van-picker-column__item').find(one => one.text() === name)
    await entry!.trigger('click')
    await flushPromises()
  }
  return { page, heard, confirm, turnTo }
}

test.each([
  ['the first entries', PickRegions, undefined, '11 1101 110101'],
  ['a code', PickRegions, '320106', '32 3201 320106'],
  ['full names', PickRegions, ['江苏省', '南京市', '鼓楼区'], '32 3201 320106'],
  ['a short name', PickRegions, ['江苏', '', ''], '32 3201 320102'],
  ['no other city’s district', PickRegions, ['江苏', '不存在', '姑苏区'], '32 3201 320102'],
  ['unknown names', PickRegions, ['某省', '某市', '某区'], '11 1101 110101'],
  ['a code that is too short', PickRegions, '3201', '11 1101 110101'],
  ['no choice', PickCity, undefined, ' '],
  ['the code’s city', PickCity, '320106', '32 3201'],
])('opens on %s', async (_, picker, defaultRegion, codes) => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const { heard, confirm } = await openPicker(picker, { defaultRegion })
  expect(warn.mock.calls).toEqual(defaultRegion === '3201' ? [['defaultRegion非有效格式']] : [])
  warn.mockRestore()
  await confirm()
  expect(heard).toEqual([codes])
})

test('a turned wheel takes those behind it along', async () => {
  const { page, heard, confirm, turnTo } = await openPicker(PickRegions, { defaultRegion: '320106' })
  await turnTo('苏州市')
  await confirm()
  await page.get('b').trigger('click')
  await flushPromises()
  await turnTo('浙江省')
  await confirm()
  expect(heard).toEqual(['32 3205 320505', '33 3301 330102'])
})

test('a disabled picker stays closed, and so does one whose regions do not come', async () => {
  const disabled = await openPicker(PickRegions, { disableEdit: true })
  expect(disabled.page.find('[role=dialog]').exists()).toBe(false)
  const source = () => Promise.reject(new Error('网络超时'))
  const failed = await openPicker(RegionPicker, { source })
  expect(failed.page.find('[role=dialog]').exists()).toBe(false)
  expect(shownToast.value?.message).toBe('网络超时')
})

test('a province without cities stands for its city and its district', async () => {
  const island: Region = { code: '99', name: '某岛' }
  const source = (parent = undefined as Region | undefined) => [parent ?? island]
  const { heard, confirm } = await openPicker(RegionPicker, { source })
  await confirm()
  expect(heard).toEqual(['99 99 99'])
})

test('after a wheel has failed to fill, the next opening can be confirmed', async () => {
  const source = (parent?: Region) => (parent?.code === '12' ? Promise.reject({}) : regionsWithin(parent))
  const { page, heard, confirm, turnTo } = await openPicker(RegionPicker, { source })
  await turnTo('天津市')
  await confirm()
  expect([heard, shownToast.value?.message]).toEqual([[], '获取数据时报错'])
  await page.get('b').trigger('click')
  await flushPromises()
  await confirm()
  expect(heard).toEqual(['11 1101 110101'])
})
