import { defineComponent, h } from 'vue'
import { provideMarket } from '@/features/customerBook/market'
import { salesMarket } from '@/features/customerBook/markets/sales'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'
import CardPainPoint from './cardPainPoint.vue'

const CardOfVisit = defineComponent({
  props: ['status'],
  setup({ status }) {
    provideMarket(salesMarket)
    return () => h(CardPainPoint, { params: { customerBlockList: [], hasBlock: -1, status, customerId: 7 } })
  },
})

testSamples(
  samples(CardOfVisit, { 'not answered': { props: { status: 1 } }, cancelled: { props: { status: 4 } } }),
)
