import MultSelect from './MultSelect.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const entries = ['产品介绍', '合同洽谈', '市场活动', '其他'].map((item, index) => ({
  itemId: index + 1,
  item,
}))

const states = samples(MultSelect, {
  empty: { props: { title: '拜访内容', options: entries }, call: ['open'] },
  filled: {
    props: {
      title: '拜访内容',
      options: entries.map(one => ({
        ...one,
        isSelect: one.itemId > 2,
        input: one.itemId > 3 ? '送资料' : '',
      })),
    },
    call: ['open'],
  },
})

testSamples(states, [
  ['filled', '市场活动 确认', ['submit [{"itemId":4,"item":"其他","isSelect":true,"input":"送资料"}]']],
  ['filled', '确认', []],
])
