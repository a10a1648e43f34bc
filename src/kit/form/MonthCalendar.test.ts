import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import MonthCalendar from './MonthCalendar.vue'

it('turns the months within its limits, and keeps the chosen day', async () => {
  const props = {
    modelValue: '2024-03-31',
    min: '2024-02-10',
    max: '2024-03-31',
    marks: { '2024-02-29': '异常', '2024-02-10': '' },
  }
  const calendar = mount(MonthCalendar, { props })
  const button = (name: string) => calendar.get<HTMLButtonElement>(`[aria-label="${name}"]`)
  expect(button('下个月').element.disabled).toBe(true)

  await button('上个月').trigger('click')
  expect(calendar.emitted('month')).toEqual([[{ year: 2024, month: 2 }]])
  expect(['上个月', '2024-02-09', '2024-02-10 有事项'].map(name => button(name).element.disabled)).toEqual([
    true,
    true,
    false,
  ])

  await button('2024-02-29 异常').trigger('click')
  expect(calendar.emitted('update:modelValue')).toEqual([['2024-02-29']])
})
