import MultiSelectTabs from '@/spare/MultiSelectTabs.vue'
import { samples } from '@/gallery/samples'

const tabs = ['全部', '场景客户', '车队客户', '个人客户', '汽贸客户'].map((name, value) => ({
  name,
  value: value || null,
}))

export default samples(MultiSelectTabs, {
  all: { props: { tabs }, slots: { dropdownContent: '更多筛选条件' } },
  some: { props: { tabs, value: [1, 3] } },
  one: { props: { tabs, value: 2 } },
})
