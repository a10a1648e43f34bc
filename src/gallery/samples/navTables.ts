import NavTables from '@/spare/navTables.vue'
import { samples } from '@/gallery/samples'

const navArray = [{ name: '阶段工作' }, { name: '客户需求' }, { name: '竞品分析' }]

export default samples(NavTables, {
  alone: { props: { navArray } },
  'one of several': { props: { navArray, tablesIndex: 2 } },
})
