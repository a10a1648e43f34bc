import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import PlanTimeRows from './PlanTimeRows.vue'

test.each([-3, 0, 3])(
  'the wheels for a matter open on its day and on the hour, %i days from now',
  async days => {
    const date = dayjs().add(days, 'day').startOf('hour')
    const choose = vi.fn()
    const props = { date: date.format('YYYY-MM-DD'), start: '', end: '', 'onUpdate:start': choose }
    const page = await mountPage({ render: () => h(PlanTimeRows, props) })
    await page.get('[role=button]').trigger('click')
    await page.tap('确定')
    expect(dayjs(choose.mock.lastCall![0]).diff(date, 'minute')).toBe(0)
  },
)
