import NavSearchTabs from '@/spare/nav-search-tabs.vue'
import { samples } from '@/gallery/samples'

const navArray = ['全部', '待跟进', '跟进中', '已成交', '暂时失败', '已关闭'].map((name, status) => ({
  name,
  status,
}))

export default samples(NavSearchTabs, {
  'from the third': { props: { navArray } },
  'from the first': { props: { navArray, changeTabIndex: 0 } },
})
