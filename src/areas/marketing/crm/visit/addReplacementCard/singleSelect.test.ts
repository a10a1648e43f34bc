import SingleSelect from './singleSelect.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const dataList = [
  { id: 1, name: '陈立', phone: '13800138001' },
  { id: 2, name: '周宁', phone: '13800138002' },
]

const states = samples(SingleSelect, {
  filled: { call: ['openPopup', { intervieweeId: 2, dataList }] },
  empty: { call: ['openPopup', { dataList: [] }] },
})

testSamples(states, [
  ['filled', '陈立 陈立 确认', ['submit {"intervieweeId":1,"intervieweeName":"陈立"']],
  ['empty', '确认', []],
])
