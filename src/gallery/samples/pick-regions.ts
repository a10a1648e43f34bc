import PickRegions from '@/spare/pick-regions.vue'
import { samples } from '@/gallery/samples'

const slots = { default: '选择地区' }

export default samples(PickRegions, {
  empty: { slots },
  'from a code': { slots, props: { defaultRegion: '320106' } },
  'from names': { slots, props: { defaultRegion: ['重庆', '县', '云阳'] } },
  'unknown names': { slots, props: { defaultRegion: ['某省', '某市', '某区'] } },
  disabled: { slots, props: { disableEdit: true } },
})
