import { range } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { getAccidentCarVinInfoArray } from '@/api/serviceStation/accident'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import SelectorVin from './selectorVin.vue'

test('who searches among hundreds of accident trucks can go on typing, and each opening shows those of now', async () => {
  await signInAs(cast.serviceAdvisor)
  let vins = range(150).map(number => `LKV${1000 + number}`)
  const answer = vi.fn(() => Response.json({ list: vins.map(vin => ({ id: vin, vin, time: '' })) }))
  intercept(url => (url.includes(getAccidentCarVinInfoArray.path) ? answer() : undefined))
  const picker = ref<InstanceType<typeof SelectorVin>>()
  const page = await mountPage({ render: () => h(SelectorVin, { ref: picker }) })
  picker.value!.open()
  await page.shows('LKV1000')
  const search = page.get('input[placeholder="请输入车架号"]')
  await search.setValue('LKV')
  await page.tap('搜索')
  await page.shows('LKV1000')
  expect(answer).toHaveBeenCalledTimes(2)
  expect(document.contains(search.element)).toBe(true)
  expect(page.findAll('[type=search]')).toHaveLength(1)

  vins = ['LKV2000']
  picker.value!.open()
  await page.shows('LKV2000')
})

test('the accident truck that was chosen is marked, and another one is one tap away', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await getAccidentCarVinInfoArray({ vin: '', pageNum: 1, pageSize: 999 })
  const picker = ref<InstanceType<typeof SelectorVin>>()
  const onSubmit = vi.fn()
  const page = await mountPage({
    render: () => h(SelectorVin, { ref: picker, chosen: list[2].id, onSubmit }),
  })
  picker.value!.open()
  await page.shows(list[2].vin)
  expect(page.get('[aria-selected=true]').text()).toContain(list[2].vin)
  await page.choice(list[1].vin).trigger('click')
  expect(onSubmit).toHaveBeenCalledWith({ item: list[1], coordinate: [1] })
})
