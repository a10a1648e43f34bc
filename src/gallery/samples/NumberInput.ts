import NumberInput from '@/kit/form/NumberInput.vue'
import { samples } from '@/gallery/samples'

export default samples(NumberInput, {
  empty: { props: { modelValue: null, placeholder: '请输入运费' } },
  filled: { props: { modelValue: 1234567.5 } },
  whole: { props: { modelValue: 88, decimals: 0 } },
  signed: { props: { modelValue: -12.5, signed: true, decimals: 1 } },
  disabled: { props: { modelValue: 1234.5, disabled: true } },
  short: { props: { modelValue: 120, maxlength: 5 } },
})
