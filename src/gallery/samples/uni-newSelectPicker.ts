import NewSelectPicker from '@/spare/uni-newSelectPicker.vue'
import { samples } from '@/gallery/samples'
import IconBriefcase from '~icons/lucide/briefcase'

const row = {
  pickerType: 'content',
  placeholder: '请选择授权原因',
  pickerData: [{ dicCode: '出差', dicValue: '出差' }],
}

export default samples(NewSelectPicker, {
  empty: { props: { ...row, name: '授权原因', isRequired: true, infoIndex: 2 } },
  filled: { props: { ...row, name: '授权原因', pickerValue: '休假' } },
  'read-only': { props: { ...row, name: '授权原因', pickerValue: '休假', isTips: true } },
  'icon only': { props: { ...row, icon: IconBriefcase, isRequired: true } },
})
