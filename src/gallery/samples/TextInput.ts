import TextInput from '@/kit/form/TextInput.vue'
import { samples } from '@/gallery/samples'

export default samples(TextInput, {
  empty: { props: { modelValue: '', placeholder: '请输入' } },
  'stored longer than allowed': { props: { modelValue: '岚川市恒远物流有限公司', maxlength: 4 } },
  'several lines': { props: { modelValue: '', multiline: true, maxlength: 200, placeholder: '请输入' } },
  'phone number': { props: { modelValue: '13800138000', type: 'tel' } },
  disabled: { props: { modelValue: '恒远物流', disabled: true } },
})
