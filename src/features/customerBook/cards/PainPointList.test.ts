import PainPointList from './PainPointList.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const painPoint = {
  category: 2,
  blockDesc: '现有车辆补能排队时间长，影响每天的周转趟次。',
  resolveCase: '按线路测算换电方案，推荐两座换电站。',
}

const states = samples(PainPointList, {
  filled: {
    props: {
      items: [{ ...painPoint, hasResolved: 1, actualResolveCase: '已开通换电站优先通道。' }, painPoint],
      categories: [{ dicCode: '2', dicValue: '补能' }],
    },
  },
})

testSamples(states)
