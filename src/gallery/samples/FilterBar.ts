import FilterBar from '@/kit/list/FilterBar.vue'
import { samples } from '@/gallery/samples'

const options = (...texts: string[]) => texts.map((dicValue, index) => ({ dicCode: index + 1, dicValue }))
const conditions = [
  { title: '客户类型', field: 'types', options: options('场景客户', '车队客户', '个人客户', '汽贸客户') },
  { title: '客户分级', field: 'levels', options: options('S级', 'A级', 'B级', 'C级') },
  { title: '创建时间', from: 'createStart', until: 'createEnd', mode: 'day' as const },
]

export default samples(FilterBar, {
  empty: { props: { conditions } },
  chosen: { props: { conditions, modelValue: { types: '1,2', createStart: '2026-12-01' } } },
})
