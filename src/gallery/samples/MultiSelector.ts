import MultiSelector from '@/spare/MultiSelector.vue'
import { samples } from '@/gallery/samples'

const options = ['牵引车', '载货车', '自卸车', '搅拌车', '专用车'].map((name, value) => ({ name, value }))

export default samples(MultiSelector, {
  some: { props: { show: true, options, value: [1, 2] } },
  all: { props: { show: true, title: '车辆类型', options, value: [0, 1, 2, 3, 4] } },
  empty: { props: { show: true } },
})
