import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import SelectTable from './SelectTable.vue'

const lastPage = { columns: { name: '名称' }, rows: [{ id: 11, name: '滤芯' }], total: 11, pageNum: 2 }

it('shows the page before when the last one has gone', async () => {
  const table = mount(SelectTable, { props: lastPage })
  await table.setProps({ rows: [], total: 10 })
  expect(table.emitted('update:pageNum')).toEqual([[1]])
})

it('tells whose row a tick is, and whose figures stand in it', () => {
  const table = mount(SelectTable, { props: lastPage })
  expect(table.find('[role=checkbox][aria-label=滤芯]').exists()).toBe(true)
  expect(table.get('tbody th[scope=row]').text()).toBe('滤芯')
})

it('lets go of a ticked row that a colleague has removed', async () => {
  const rows = [{ id: 11 }, { id: 12 }]
  const table = mount(SelectTable, { props: { ...lastPage, rows, selected: [12, 11] } })
  await table.setProps({ rows: [{ id: 12 }] })
  expect(table.emitted('update:selected')).toEqual([[[12]]])
})

it('comes to rest on a page that makes the list of its rows with each drawing', async () => {
  const selected = ref<(string | number)[]>([])
  const draw = vi.fn(() =>
    h(SelectTable<{ id: number }>, {
      ...lastPage,
      rows: [],
      selected: selected.value,
      'onUpdate:selected': keys => (selected.value = keys),
    }),
  )
  mount(defineComponent(() => draw))
  selected.value = []
  await flushPromises()
  expect(draw).toHaveBeenCalledTimes(2)
})
