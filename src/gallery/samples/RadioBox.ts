import RadioBox from '@/spare/RadioBox.vue'
import { samples } from '@/gallery/samples'

export default samples(RadioBox, {
  empty: { props: { checkValue: '' } },
  chosen: { props: { checkValue: 0, dataList: [{ label: '未接通', value: 0 }] } },
})
