import { samples } from '@/gallery/samples'
import VisitTrack from './VisitTrack.vue'

export default samples(VisitTrack, { 'track of a visit': {} })
