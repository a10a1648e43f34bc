import NewDatePicker from '@/spare/uni-newDatePicker.vue'
import { samples } from '@/gallery/samples'
import { inNextDecember } from '@/utils/dates'
import IconClock from '~icons/lucide/clock'

const row = { name: '拜访日期', placeholder: '请选择拜访日期', pickerType: 'planVisitTime' }

export default samples(NewDatePicker, {
  empty: { props: { ...row, infoIndex: 1 } },
  required: { props: { ...row, isRequired: true, icon: IconClock } },
  filled: { props: { ...row, pickerValue: '2026-12-24 09:30:00' } },
  disabled: { props: { ...row, pickerValue: '2026-12-24 09:30:00', disabled: true } },
  'any past date': { props: { ...row, modeType: 'date', minDate: 0 } },
  'until next December': {
    props: { ...row, name: '购车时间', modeType: 'year-month', maxDate: inNextDecember() },
  },
  'icon only': { props: { icon: IconClock, isRequired: true, placeholder: '请选择日期' } },
})
