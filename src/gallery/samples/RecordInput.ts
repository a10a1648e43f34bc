import RecordInput from '@/kit/form/RecordInput.vue'
import { samples } from '@/gallery/samples'

const phone = { label: '联系电话', placeholder: '请输入联系电话', type: 'tel', call: 'phone' }
const address = '澄湾市临港区港城大道 88 号恒远物流园三期六号仓库二层调度中心'

export default samples(RecordInput, {
  empty: { props: { ...phone, modelValue: '', required: true } },
  'mobile number': { props: { ...phone, modelValue: '13800138000' } },
  'landline number': { props: { ...phone, modelValue: '010-1234567' } },
  'mobile numbers only': { props: { ...phone, modelValue: '010-1234567', call: 'mobile' } },
  disabled: { props: { ...phone, modelValue: '13800138000', disabled: true } },
  'long text': { props: { label: '详细地址', modelValue: address } },
  'several lines': { props: { label: '备注', modelValue: address, multiline: true, maxlength: 200 } },
  chosen: { props: { label: '所属车队', modelValue: '北岭砂石运输车队', arrow: true, clearable: true } },
  'chosen, disabled': { props: { label: '所属车队', modelValue: '', arrow: true, disabled: true } },
})
