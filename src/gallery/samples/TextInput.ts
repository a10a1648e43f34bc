import TextInput from '@/kit/form/TextInput.vue'
import { samples } from '@/gallery/samples'

export default samples(TextInput, {
  empty: { props: { modelValue: '', placeholder: '请输入' } },
  'long hint': {
    props: { modelValue: '', placeholder: '请填写对方的成交条件，至少10个字，并说明对方的付款方式和期限' },
  },
  'stored longer than allowed': { props: { modelValue: '岚川市恒远物流有限公司', maxlength: 4 } },
  'several lines': { props: { modelValue: '', multiline: true, maxlength: 200, placeholder: '请输入' } },
  'phone number': { props: { modelValue: '13800138000', type: 'tel' } },
  code: { props: { modelValue: 'LKVTR6E40T1007114', type: 'code' } },
  disabled: { props: { modelValue: '恒远物流', disabled: true } },
})
