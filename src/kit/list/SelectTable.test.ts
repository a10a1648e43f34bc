import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import SelectTable from './SelectTable.vue'

const lastPage = { columns: { name: '名称' }, rows: [{ id: 11, name: '滤芯' }], total: 11, pageNum: 2 }

it('shows the page before when the last one has gone', async () => {
  const table = mount(SelectTable, { props: lastPage })
  await table.setProps({ rows: [], total: 10 })
  expect(table.emitted('update:pageNum')).toEqual([[1]])
})

it('can keep the ticks of other pages', async () => {
  const table = mount(SelectTable, { props: { ...lastPage, selected: [3], keepTicks: true } })
  await table.get('[aria-label=全选]').trigger('click')
  await table.get('nav button').trigger('click')
  expect(table.emitted('update:selected')).toEqual([[[3, 11]]])
})
