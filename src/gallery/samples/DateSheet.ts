import DateSheet from '@/kit/sheets/DateSheet.vue'
import { samples } from '@/gallery/samples'

const day = 86_400_000

export default samples(DateSheet, {
  datetime: { props: { title: '请选择拜访时间' } },
  date: { props: { mode: 'date' } },
  day: { props: { mode: 'day' } },
  'year-month': { props: { mode: 'year-month' } },
  limits: { props: { min: Date.now() - day, max: Date.now() + day } },
  'from tomorrow': { props: { start: Date.now() + day } },
})
