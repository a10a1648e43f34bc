import MyDatePicker from '@/spare/my-date-picker.vue'
import { samples } from '@/gallery/samples'

export default samples(MyDatePicker, {
  'from now on': { call: ['show'] },
  date: { props: { valueItem: { modeType: 'date', pickerType: 'actTime' } }, call: ['show'] },
})
