import DateRow from '@/kit/form/DateRow.vue'
import { samples } from '@/gallery/samples'

const row = { label: '拜访时间', placeholder: '请选择拜访时间' }

export default samples(DateRow, {
  empty: { props: row },
  required: { props: { ...row, required: true } },
  filled: { props: { ...row, modelValue: '2026-12-24 09:30:00' } },
  disabled: { props: { ...row, modelValue: '2026-12-24 09:30:00', disabled: true } },
  'read-only': { props: { ...row, modelValue: '2026-12-24 09:30:00', readOnlyTip: '该选项暂不支持修改' } },
  'label on top': { props: { ...row, layout: 'top', mode: 'date' } },
})
