import SingleSelect from '@/areas/marketing/crm/visit/addReplacementCard/singleSelect.vue'
import { samples } from '@/gallery/samples'

const dataList = [
  { id: 1, name: '陈立', phone: '13800138001' },
  { id: 2, name: '周宁', phone: '13800138002' },
]

export default samples(SingleSelect, {
  filled: { call: ['openPopup', { intervieweeId: 2, dataList }] },
  empty: { call: ['openPopup', { dataList: [] }] },
})
