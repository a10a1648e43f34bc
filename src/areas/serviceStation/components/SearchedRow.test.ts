import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import SearchedRow from './SearchedRow.vue'

test.each([
  ['stays where the list lacks it', [{ id: 1, name: '甲' }], []],
  ['goes with a second tap', [{ id: 21, name: '乙' }], [undefined]],
])('a choice %s', async (_, list, expected) => {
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
  await page.get('.row').trigger('click')
  if (expected.length) await page.get('[role=option]').trigger('click')
  await page.tap('确认')
  expect(heard).toEqual(expected)
})
