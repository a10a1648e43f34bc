import SelectTable from '@/kit/list/SelectTable.vue'
import { samples } from '@/gallery/samples'

const columns = { materialNo: '配件编码', materialName: '配件名称', quantity: '待拣配数量' }
const rows = Array.from({ length: 10 }, (_, index) => ({
  id: index + 1,
  materialNo: `KV-${1040 + index}`,
  materialName: ['机油滤清器', '前制动片', '空气干燥器'][index % 3],
  quantity: index,
}))

export default samples(SelectTable, {
  'one page': { props: { columns, rows, total: 10 } },
  'two pages': { props: { columns, rows, total: 11, selected: [1, 2] } },
  folded: { props: { columns: { ...columns, id: '序号' }, rows: rows.slice(0, 3), folded: true } },
  empty: { props: { columns, rows: [] } },
})
