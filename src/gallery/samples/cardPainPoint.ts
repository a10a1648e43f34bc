import { markRaw } from 'vue'
import CardPainPoint from '@/features/customerBook/cardPainPoint.vue'
import { samples } from '@/gallery/samples'
import CustomerTab from './CustomerTab.vue'

const visit = { customerBlockList: [], hasBlock: -1, status: 1, customerId: 7 }
const state = (more = {}) => ({
  props: { tab: markRaw(CardPainPoint), inputs: { params: { ...visit, ...more } } },
})

export default samples(CustomerTab, { 'not answered': state(), 'of a cancelled visit': state({ status: 4 }) })
