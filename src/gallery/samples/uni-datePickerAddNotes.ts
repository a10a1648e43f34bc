import DatePicker from '@/areas/digitalMarketing/clue/uni-datePickerAddNotes.vue'
import { samples } from '@/gallery/samples'

const row = { placeholder: '请选择下次跟进时间', pickerType: 'nextFollowTime' }

export default samples(DatePicker, {
  empty: { props: row },
  filled: { props: { ...row, isRequired: true, pickerValue: '2026-12-24' } },
  disabled: { props: { ...row, pickerValue: '2026-12-24', disabled: true } },
  'five days': { props: { ...row, minDay: '1', maxDay: '3' } },
})
