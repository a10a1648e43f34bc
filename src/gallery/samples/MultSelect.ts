import MultSelect from '@/features/visits/MultSelect.vue'
import { samples } from '@/gallery/samples'

const entries = ['产品介绍', '合同洽谈', '市场活动', '其他'].map((item, index) => ({
  itemId: index + 1,
  item,
}))

export default samples(MultSelect, {
  empty: { props: { title: '拜访内容' }, call: ['open', entries] },
  filled: {
    props: { title: '拜访内容' },
    call: [
      'open',
      entries.map(one => ({ ...one, isSelect: one.itemId > 2, input: one.itemId > 3 ? '送资料' : '' })),
    ],
  },
})
