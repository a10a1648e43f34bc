import DatePicker from './uni-datePickerAddNotes.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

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
