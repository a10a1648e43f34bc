import MultSelectPopup from '@/areas/marketing/crm/visit/addReplacementCard/multSelectPopup.vue'
import { samples } from '@/gallery/samples'

const dataList = ['拜访客户', '参加会议', '市场活动', '其他'].map((dicValue, index) => ({
  dicCode: index + 1,
  dicValue,
}))

export default samples(MultSelectPopup, {
  empty: { call: ['openPopup', { title: '补卡事由', dataList }] },
  'without a title': { call: ['openPopup', { dataList }] },
})
