import TabStrip from '@/kit/page/TabStrip.vue'
import { samples } from '@/gallery/samples'

const items = ['全部', '待分配', '待派工', '已派工', '维修待派工', '审批中', '已驳回', '已完工'].map(
  name => ({ name }),
)

export default samples(TabStrip, {
  'a few': { props: { items: items.slice(0, 3) } },
  many: { props: { items, modelValue: 4 } },
  'by value': { props: { items: items.map(({ name }) => ({ name, value: name })), value: '待派工' } },
  counts: { props: { items: items.slice(0, 4).map((item, count) => ({ ...item, count })) } },
  grid: { props: { items, grid: true } },
  filter: { props: { items }, slots: { panel: '更多筛选条件' } },
  disabled: { props: { items: [...items.slice(0, 2), { name: '已关闭', disabled: true }] } },
  'no name': { props: { items: [{ name: '客户' }, { name: '' }, { name: '车辆' }] } },
  empty: { props: { items: [] } },
  several: { props: { items, several: [1, 3] } },
})
