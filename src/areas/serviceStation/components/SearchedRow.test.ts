import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import SearchedRow from './SearchedRow.vue'

test('another row is chosen with one tap, and the present one changes nothing', async () => {
  const list = [
    { id: 1, name: '甲' },
    { id: 21, name: '乙' },
  ]
  const heard: unknown[] = []
  const page = await mountPage(() =>
    h(SearchedRow, {
      search: async () => ({ list }),
      failed: false,
      title: '请选择客户',
      hint: '',
      labelKey: 'name' as never,
      valueKey: 'id' as never,
      chosen: 21,
      onChoose: (row: unknown) => heard.push(row),
    }),
  )
  for (const nth of [1, 0]) {
    await page.get('.row').trigger('click')
    await page.findAll('[role=option]')[nth].trigger('click')
  }
  expect(heard).toEqual([list[0]])
})
