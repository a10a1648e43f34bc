import MultSelectPopup from './multSelectPopup.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const dataList = ['拜访客户', '参加会议', '市场活动', '其他'].map((dicValue, index) => ({
  dicCode: index + 1,
  dicValue,
}))

const states = samples(MultSelectPopup, {
  empty: { call: ['openPopup', { title: '补卡事由', dataList }] },
  'without a title': { call: ['openPopup', { dataList }] },
})

testSamples(states, [['empty', '参加 确认', ['submit {"selectList":[{"dicCode":2,"dicValue":"参加会议"}]}']]])
