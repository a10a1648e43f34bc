import FormDatePicker from '@/spare/form-datePicker.vue'
import { samples } from '@/gallery/samples'
import IconCalendar from '~icons/lucide/calendar'

export default samples(FormDatePicker, {
  time: { props: { icon: IconCalendar, isRequired: true, placeholderText: '请选择开始时间' } },
  date: { props: { icon: IconCalendar, modeType: 'date', formInputValue: '2026-12-24' } },
  disabled: { props: { icon: IconCalendar, isDisabled: true, formInputValue: '2026-12-24 09:05:00' } },
})
