import MonthCalendar from '@/kit/form/MonthCalendar.vue'
import { samples } from '@/gallery/samples'

export default samples(MonthCalendar, {
  marks: {
    props: {
      modelValue: '2025-03-12',
      max: '2025-03-20',
      marks: { '2025-03-04': '异常', '2025-03-06': '', '2025-03-12': '异常' },
    },
  },
  today: {},
  limits: { props: { modelValue: '2025-03-12', min: '2025-03-10', max: '2025-03-20' } },
})
