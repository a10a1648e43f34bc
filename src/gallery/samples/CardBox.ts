import CardBox from '@/kit/page/CardBox.vue'
import { samples } from '@/gallery/samples'

export default samples(CardBox, {
  titled: { props: { title: '客户需求' }, slots: { default: '意向购车 3 台' } },
  'control beside the title': {
    props: { title: '下一步计划' },
    slots: { title: '编辑', default: '邀约试驾' },
  },
  'no title': { slots: { default: '意向购车 3 台' } },
})
