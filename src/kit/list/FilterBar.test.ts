import { expect, test } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import DateSheet from '@/kit/sheets/DateSheet.vue'
import { mountPage } from '@/testing/page'
import { timeOf } from '@/utils/dates'
import FilterBar, { type Condition } from './FilterBar.vue'

test('neither end of a period can pass the other', async () => {
  const conditions: Condition[] = [{ title: '创建时间', from: 'start', until: 'end', mode: 'day' }]
  const page = await mountPage(
    defineComponent(() => () => h(FilterBar, { conditions, modelValue: { start: '2026-05-10', end: '' } })),
  )
  await page.get('.filter-button').trigger('click')
  const [from, until] = page.findAllComponents(DateSheet)
  await page.findAll('.date')[1].trigger('click')
  expect(until.props()).toMatchObject({ min: timeOf('2026-05-10'), max: undefined })
  until.vm.$emit('confirm', '2026-05-20', 0)
  await nextTick()
  expect(from.props()).toMatchObject({ min: undefined, max: timeOf('2026-05-20') })
  expect(page.text()).toContain('2026-05-20')
})
