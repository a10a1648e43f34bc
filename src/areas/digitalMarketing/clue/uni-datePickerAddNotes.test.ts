import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import DatePicker from './uni-datePickerAddNotes.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'
import DateRow from '@/kit/form/DateRow.vue'
import { mountPage, switchApps } from '@/testing/page'

const row = { placeholder: '请选择下次跟进时间', pickerType: 'nextFollowTime' }

const states = samples(DatePicker, {
  empty: { props: row },
  filled: { props: { ...row, isRequired: true, pickerValue: '2026-12-24' } },
  disabled: { props: { ...row, pickerValue: '2026-12-24', disabled: true } },
  'five days': { props: { ...row, minDay: '1', maxDay: '3' } },
})

testSamples(states, [
  ['five days', '请选择 8日 确定', ['callbackPickerValue {"type":"nextFollowTime","data":"2024-03-08"}']],
])

test('on a page that was left open overnight, the days count from the new day', async () => {
  vi.setSystemTime('2026-12-31 22:00')
  const page = await mountPage({ render: () => h(DatePicker, { ...row, maxDay: '1' }) })
  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  const { min, max } = page.findComponent(DateRow).props()
  expect([min, max].map(time => dayjs(time).format('M-D'))).toEqual(['1-1', '1-2'])
})
