import LoadFailed from '@/kit/page/LoadFailed.vue'
import { samples } from '@/gallery/samples'

export default samples(LoadFailed, {
  'on a page': {},
  small: { props: { small: true } },
})
