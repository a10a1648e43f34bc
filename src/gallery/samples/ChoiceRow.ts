import ChoiceRow from '@/kit/form/ChoiceRow.vue'
import { samples } from '@/gallery/samples'

const options = ['无意向', '暂定', '有意向，三个月内需要购置自卸车和牵引车'].map((label, value) => ({
  label,
  value,
}))

export default samples(ChoiceRow, {
  empty: { props: { modelValue: '' } },
  chosen: { props: { modelValue: 1 } },
  disabled: { props: { modelValue: 1, disabled: true } },
  'long text': { props: { modelValue: 0, options } },
  'unknown value': { props: { modelValue: '1' } },
})
