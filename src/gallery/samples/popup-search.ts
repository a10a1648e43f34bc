import PopupSearch from '@/spare/popup-search.vue'
import { samples } from '@/gallery/samples'

const dataSource = ['恒远物流车队', '北岭砂石运输车队', '泰田物流车队'].map((name, index) => ({
  name,
  disabled: index === 2,
}))

export default samples(PopupSearch, {
  single: { props: { title: '选择车队', searchPlaceholder: '请输入车队名称', dataSource } },
  multiple: { props: { title: '选择车队', singleChoice: false, showSearchFlag: false, dataSource } },
})
