import { samples } from '@/gallery/samples'
import RegionPicker from '@/kit/places/RegionPicker.vue'

export default samples(RegionPicker, {
  districts: {},
  cities: { props: { levels: 2 } },
  'from a district': { props: { defaultRegion: '330106' } },
})
