import { samples } from '@/gallery/samples'
import LocationMap from '@/kit/places/LocationMap.vue'

export default samples(LocationMap, {
  'any point': {},
  'only listed places': { props: { onlyListed: true } },
})
