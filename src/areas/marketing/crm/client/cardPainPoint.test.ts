import { defineComponent, h } from 'vue'
import CardPainPoint from '@/features/customerBook/cards/cardPainPoint.vue'
import { provideMarket } from '@/features/customerBook/market'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'
import { salesMarket } from '@/features/customerBook/markets/sales'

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
