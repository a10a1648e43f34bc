import FormInputField from '@/spare/form-input.vue'
import { samples } from '@/gallery/samples'
import IconMapPin from '~icons/lucide/map-pin'
import IconTag from '~icons/lucide/tag'

const dataSource = [
  { dicCode: '1', dicValue: '试驾活动' },
  { dicCode: '2', dicValue: '产品讲解' },
]
const region = { icon: IconMapPin, isCity: true, areaValue: '440305' }

export default samples(FormInputField, {
  text: { props: { icon: IconTag, isRequired: true, placeholderText: '请输入活动主题' } },
  choice: { props: { icon: IconTag, inputType: 'select', formInputValue: '产品讲解', dataSource } },
  date: { props: { icon: IconTag, inputType: 'dateTime', placeholderText: '请选择日期' } },
  region: { props: region },
  'stored region': { props: { ...region, addressValue: '广东省 深圳市 南山区' } },
  'read-only': { props: { icon: IconTag, isDisabled: true, formInputValue: '产品讲解' } },
  'read-only region': { props: { ...region, isDisabled: true, addressValue: '广东省 深圳市 南山区' } },
})
