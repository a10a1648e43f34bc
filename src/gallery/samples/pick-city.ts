import PickCity from '@/kit/presets/pickers/pick-city.vue'
import { samples } from '@/gallery/samples'

const slots = { default: '选择城市' }

export default samples(PickCity, {
  'or no choice': { slots },
  'from a code': { slots, props: { defaultRegion: '320106' } },
  'a choice': { slots, props: { showDefalultRegion: false } },
})
