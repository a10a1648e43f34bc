import SingleSelect from '@/spare/SingleSelect.vue'
import { samples } from '@/gallery/samples'

const list = [
  { id: 1, name: '陈立', phone: '13800138001' },
  { id: 2, name: '周宁', phone: '13800138002' },
  { id: 3, name: '吴志强' },
]

export default samples(SingleSelect, {
  contacts: { props: { title: '联系人', list, defaultValues: '2' }, slots: { default: '新增联系人' } },
  'two to begin with': { props: { title: '联系人', list, defaultValues: '1,2' } },
  empty: { props: { title: '联系人' } },
})
