import DataTable from '@/kit/list/DataTable.vue'
import { samples } from '@/gallery/samples'

const columns = {
  name: '营销代表',
  visits: '拜访次数',
  fresh: '新增客户',
  demands: '意向需求',
  signed: '签约台数',
  score: '执行得分',
}
const rows = ['林晓航', '周宁', '王海涛', '陈立'].map((name, index) => ({
  name,
  visits: 42 - index * 7,
  fresh: 6 - index,
  demands: 9 - index,
  signed: 12 - index * 3,
  score: 96.5 - index * 4,
}))

export default samples(DataTable, {
  pages: { props: { columns, rows, total: 23, pageNum: 2 } },
  empty: { props: { columns, rows: [] } },
  'rows on their way': { props: { columns, rows: [], loading: true, ends: true } },
  'with first and last page': {
    props: { columns, rows, rowKey: 'name', total: 23, ends: true },
  },
})
