/*
 * Picks a date in the source fields of each page that shows them, and checks the text that ends up
 * in the row.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { provideMarket } from '@/features/customerBook/market'
import { salesMarket } from '@/features/customerBook/markets/sales'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import FieldRows from './FieldRows.vue'
import { sourceFields } from './fields'

test.each(['form', 'stages', 'detail'] as const)(
  'a customer who was recommended yesterday has that day in the fields of %s',
  async page => {
    // Fixes today as the 16th, so that 15日 is yesterday. The test taps only the day, so year and
    // month come from the picker's starting date.
    vi.setSystemTime('2026-12-16 10:00')
    await signInAs(cast.salesperson)
    const row = reactive({ source: '5', referrerTime: '' })
    const rows = await mountPage(
      defineComponent(() => {
        // The market is provided in a parent's setup, so that the rows below can inject it.
        provideMarket(salesMarket)
        return () => h(FieldRows<typeof row>, { row, fields: sourceFields[page] as never })
      }),
    )
    await rows.row('推荐时间').trigger('click')
    await rows
      .findAll('.van-picker-column__item')
      .find(one => one.text() === '15日')!
      .trigger('click')
    await rows.tap('确定')
    expect(row.referrerTime).toBe('2026-12-15 00:00:00')
  },
)
