import { samples } from '@/gallery/samples'
import WorkHistory from './WorkHistory.vue'

export default samples(WorkHistory, { 'of a customer': {} })
