import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import DateSheet from '@/kit/sheets/DateSheet.vue'
import { mountPage } from '@/testing/page'
import DateRange from './DateRange.vue'

async function mountRange(props: object) {
  vi.setSystemTime(new Date(2025, 2, 5))
  const onChange = vi.fn()
  const page = await mountPage({ render: () => h(DateRange, { ...props, onChange }) })
  const tap = (selector: string, index = 0) =>
    page.findAll(selector)[index].trigger('click').then(flushPromises)
  const sheet = (side: number) => page.findAllComponents(DateSheet)[side]
  const confirm = (side: number) =>
    sheet(side).findComponent({ name: 'van-button' }).trigger('click').then(flushPromises)
  return { onChange, tap, confirm }
}

it('changes both ends together, and the end is never before the start', async () => {
  const { onChange, tap, confirm } = await mountRange({ start: '2025-04-10', end: '' })
  await tap('.date', 1)
  await confirm(0)
  expect(onChange).not.toHaveBeenCalled()
  await confirm(1)
  await tap('.clear')
  expect(onChange.mock.calls).toEqual([
    ['2025-04-10', '2025-04-10'],
    ['', ''],
  ])
})

it('lets an open-ended range have one end alone', async () => {
  const { onChange, tap, confirm } = await mountRange({ start: '2025-02-01', end: '', openEnded: true })
  await tap('.date', 1)
  await confirm(1)
  await tap('.clear', 0)
  expect(onChange.mock.calls).toEqual([
    ['2025-02-01', '2025-03-05'],
    ['', '2025-03-05'],
  ])
})
