import Selector from '@/kit/presets/pickers/selector.vue'
import { samples } from '@/gallery/samples'

const cities = [
  { name: '岚川', subName: '省会', children: [{ name: '东城区' }, { name: '西城区' }] },
  { name: '澄湾', children: [{ name: '临港区' }] },
  { name: '北岭' },
]

export default samples(Selector, {
  'one column': { props: { data: cities, title: '选择城市' } },
  'two columns': { props: { data: cities, title: '选择区域', multiseriate: true, defaultValue: [0, 1] } },
  empty: { props: { title: '选择城市' } },
})
