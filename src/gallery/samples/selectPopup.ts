import SelectPopup from '@/spare/selectPopup.vue'
import { samples } from '@/gallery/samples'

const data = [
  { label: '到店自提', name: 0 },
  { label: '送车上门', name: 1 },
  { label: '委托岚川市恒远物流有限公司澄湾港分公司运送到客户指定的装货地点', name: 2 },
]

export default samples(SelectPopup, {
  single: { props: { visible: true, data, defaultValue: 1 } },
  multiple: { props: { visible: true, data, mutiple: true, defaultValue: [0, 2] } },
  empty: { props: { visible: true } },
})
