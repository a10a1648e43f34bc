import { samples } from '@/gallery/samples'
import NumberedCards from '@/kit/form/NumberedCards.vue'

const slots = { default: 'KT380 载货车' }

export default samples(NumberedCards, {
  two: {
    props: { title: '车辆', items: [{}, {}], addText: '添加车辆', question: '确认删除该车辆？' },
    slots,
  },
  'one has to stay': { props: { title: '联系人', items: [{}], least: 1 }, slots },
  'read-only': { props: { title: '车辆', items: [{}], canDelete: () => false, numeral: String }, slots },
})
