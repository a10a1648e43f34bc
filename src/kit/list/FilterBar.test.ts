import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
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
  const [from, until] = page.findAll('.period [aria-pressed]')
  const sheet = page.getComponent(DateSheet)
  await until.trigger('click')
  expect(sheet.props()).toMatchObject({ min: timeOf('2026-05-10'), max: undefined })
  sheet.vm.$emit('confirm', '2026-05-20', 0)
  await from.trigger('click')
  expect(sheet.props()).toMatchObject({ min: undefined, max: timeOf('2026-05-20') })
  expect(page.text()).toContain('2026-05-20')
})
