import InputField from '@/areas/serviceStation/employeeManage/components/InputField.vue'
import { samples } from '@/gallery/samples'

const field = { label: '工作事项', placeholder: '请输入工作事项', value: '' }

export default samples(InputField, {
  empty: { props: { ...field, required: true } },
  'several lines': { props: { ...field, type: 'textarea' } },
  chosen: { props: { ...field, value: '进站保养', isShowArrow: true, clearable: true } },
  'chosen, disabled': { props: { ...field, isShowArrow: true, disabled: true } },
})
