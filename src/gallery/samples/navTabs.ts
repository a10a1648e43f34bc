import NavTabs from '@/kit/presets/bars/navTabs.vue'
import { samples } from '@/gallery/samples'

const navArray = [
  { navIndex: 1, name: '联系人' },
  { navIndex: 3, name: '客户地址' },
  { navIndex: 4, name: '用户标签' },
  { navIndex: 5, name: '备注' },
]

export default samples(NavTabs, {
  alone: { props: { navArray } },
  'one of several': { props: { navArray, navIndex: 4, tablesIndex: 2 } },
})
