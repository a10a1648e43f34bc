import Me from '@/areas/digitalMarketing/me/index.vue'
import { samples } from '@/gallery/samples'

export default samples(Me, { tab: {} })
