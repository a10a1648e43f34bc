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
  limits: {
    props: { ...row, min: Date.now(), max: Date.now() + 7 * 86_400_000, start: Date.now() + 86_400_000 },
  },
  'with something at the right': { props: { ...row }, slots: { right: '北京时间' } },
})
