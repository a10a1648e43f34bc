import NewSelectPicker from '@/spare/uni-newSelectPicker1.vue'
import { samples } from '@/gallery/samples'

const row = {
  name: '意向车型',
  placeholder: '请选择意向车型',
  pickerType: 'predictBuyCarName',
  pickerData: ['KT500 牵引车', 'KT380 载货车', 'Kt460 自卸车'].map((dicValue, dicCode) => ({
    dicCode,
    dicValue,
  })),
}

export default samples(NewSelectPicker, {
  empty: { props: { ...row, infoIndex: 2 } },
  required: { props: { ...row, isRequired: true } },
  filled: { props: { ...row, pickerValueName: 'KT500 牵引车' } },
  'read-only': { props: { ...row, pickerValueName: 'KT500 牵引车', isTips: true } },
  disabled: { props: { ...row, pickerValueName: 'KT500 牵引车', disabled: true } },
})
