import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { simulate } from '@/device/platform'
import type { LocationRecord, PlaceSource } from '@/services/location'
import { shownToast } from '@/runtime/feedback'
import { useSubmit } from '@/kit/form/useSubmit'
import { mountPage, switchApps } from '@/testing/page'
import LocateRow from './LocateRow.vue'
import RegionPicker from './RegionPicker.vue'

const westLake = [
  { code: '33', name: '浙江省' },
  { code: '3301', name: '杭州市' },
  { code: '330106', name: '西湖区' },
]

test('a position that comes late does not replace the place that the user has chosen', async () => {
  let answer!: (found: Awaited<ReturnType<PlaceSource>>) => void
  const source: PlaceSource = () => new Promise(resolve => (answer = resolve))
  const page = await mountPage(
    defineComponent(() => () => h('div', h(LocateRow, { canChoose: true, locateAtOnce: true, source }))),
  )
  page.getComponent(RegionPicker).vm.$emit('choose', westLake)
  answer({ code: 200, data: { cityValue: '安徽省 合肥市 蜀山区' } as LocationRecord })
  await flushPromises()
  expect(page.text()).toContain('西湖区')
})

test.each(['the phone', 'the user'])(
  'a form that is sent waits for its place until %s has it',
  async finder => {
    let answer!: (found: Awaited<ReturnType<PlaceSource>>) => void
    const source: PlaceSource = () => new Promise(resolve => (answer = resolve))
    const names = ref('')
    const send = vi.fn(async () => {})
    let submit!: ReturnType<typeof useSubmit>['submit']
    const page = await mountPage(
      defineComponent(() => {
        submit = useSubmit().submit
        const onChange = ({ cityValue }: LocationRecord) => (names.value = cityValue)
        return () =>
          h(LocateRow, { canChoose: true, locateAtOnce: true, source, names: names.value, onChange })
      }),
    )
    const sent = submit({ checks: () => [[!names.value, '请选择省市区']], send })
    await flushPromises()
    expect([send.mock.calls.length, shownToast.value]).toEqual([0, undefined])
    if (finder === 'the phone') answer({ code: 200, data: { cityValue: '安徽省 合肥市' } as LocationRecord })
    else page.getComponent(RegionPicker).vm.$emit('choose', westLake)
    expect(await sent).toBe(true)
  },
)

test.each([
  ['', '江陵路1号', '江陵路1号'],
  ['浙江省 杭州市 滨江区', '江陵路1号', ''],
])(
  'with the region "%s" and the street "%s", another region brings the street "%s"',
  async (names, street, left) => {
    const taken = vi.fn()
    const page = await mountPage(
      defineComponent(
        () => () => h('div', h(LocateRow, { canChoose: true, names, street, onChange: taken })),
      ),
    )
    page.getComponent(RegionPicker).vm.$emit('choose', westLake)
    expect(taken.mock.lastCall![0].address).toBe(left)
  },
)

test.each([
  ['leaves the street as it is', '330106', 0],
  ['gives a record its codes that has only the names', undefined, 1],
])('a look at the region %s', async (_, code, times) => {
  const taken = vi.fn()
  const page = await mountPage(
    defineComponent(
      () => () =>
        h('div', h(LocateRow, { canChoose: true, names: '浙江省 杭州市 西湖区', code, onChange: taken })),
    ),
  )
  const choose = (name: string) =>
    page.getComponent(RegionPicker).vm.$emit('choose', [
      { code: '33', name: '浙江省' },
      { code: '3301', name: '杭州市' },
      { code: '330106', name },
    ])
  choose('西湖区')
  expect(taken).toHaveBeenCalledTimes(times)
  choose('滨江区')
  expect(taken).toHaveBeenCalledTimes(times + 1)
})

test.each([
  ['', '', '科学大道'],
  ['老街1号', '老街1号', '科学大道'],
  ['老街1号', '东门', '东门'],
])(
  'with the street "%s" at first and "%s" at last, a position brings "%s"',
  async (first, last, expected) => {
    let answer!: (found: Awaited<ReturnType<PlaceSource>>) => void
    const source: PlaceSource = () => new Promise(resolve => (answer = resolve))
    const street = ref(first)
    const taken = vi.fn()
    const page = await mountPage(
      defineComponent(() => () => h(LocateRow, { source, street: street.value, onChange: taken })),
    )
    await page.get('[aria-label=定位]').trigger('click')
    street.value = last
    await flushPromises()
    answer({ code: 200, data: { address: '科学大道' } as LocationRecord })
    await flushPromises()
    expect(taken.mock.lastCall![0].address).toBe(expected)
  },
)

test('a place that was not found is looked for again when the user is back, without another complaint', async () => {
  const source = vi.fn<PlaceSource>(async () => ({ code: 404 }))
  const page = await mountPage(defineComponent(() => () => h(LocateRow, { locateAtOnce: true, source })))
  expect(shownToast.value?.message).toBe('位置获取失败！请稍后再试')
  shownToast.value = undefined
  await switchApps()
  expect(shownToast.value).toBeUndefined()

  source.mockResolvedValue({ code: 200, data: { cityValue: '安徽省 合肥市' } as LocationRecord })
  await switchApps()
  expect(page.text()).toContain('合肥市')
  await switchApps()
  expect(source).toHaveBeenCalledTimes(3)
})

test('whoever has refused his position is asked again by a tap, and not each time he is back', async () => {
  simulate({ refused: ['ACCESS_COARSE_LOCATION'] })
  const source = vi.fn<PlaceSource>(async () => ({ code: 404 }))
  const page = await mountPage(defineComponent(() => () => h(LocateRow, { locateAtOnce: true, source })))
  await switchApps()
  expect(source).toHaveBeenCalledOnce()
  await page.get('[aria-label=定位]').trigger('click')
  expect(source).toHaveBeenCalledTimes(2)
})
