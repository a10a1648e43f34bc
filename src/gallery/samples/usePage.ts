import { samples } from '@/gallery/samples'
import PageMoves from './PageMoves.vue'

export default samples(PageMoves, { moves: {} })
