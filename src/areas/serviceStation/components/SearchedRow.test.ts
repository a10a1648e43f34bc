import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import SearchedRow from './SearchedRow.vue'

const list = [
  { id: 1, name: '甲' },
  { id: 21, name: '乙' },
]
const mountRow = (more: object) =>
  mountPage(() =>
    h(SearchedRow, {
      search: async () => ({ list }),
      failed: false,
      title: '请选择客户',
      hint: '',
      labelKey: 'name' as never,
      valueKey: 'id' as never,
      ...more,
    }),
  )

test('another row is chosen with one tap, and the present one changes nothing', async () => {
  const heard: unknown[] = []
  const page = await mountRow({ chosen: 21, onChoose: (row: unknown) => heard.push(row) })
  for (const nth of [1, 0]) {
    await page.get('.row').trigger('click')
    await page.findAll('[role=option]')[nth].trigger('click')
  }
  expect(heard).toEqual([list[0]])
})

test('whoever clears his search is not told that there is nothing at all', async () => {
  const search = vi.fn(async () => ({ list }))
  const page = await mountRow({ search, none: '请先添加客户', emptiedByClearing: true })
  await page.get('.row').trigger('click')
  for (const text of ['甲', '']) {
    await page.get('input').setValue(text)
    await expect.poll(() => search).toHaveBeenLastCalledWith(text)
  }
  await page.shows('暂无数据')
})
