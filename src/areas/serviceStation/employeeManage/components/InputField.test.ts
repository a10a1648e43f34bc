import InputField from './InputField.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const field = { label: '工作事项', placeholder: '请输入工作事项', value: '' }

const states = samples(InputField, {
  empty: { props: { ...field, required: true } },
  'several lines': { props: { ...field, type: 'textarea' } },
  chosen: { props: { ...field, value: '进站保养', isShowArrow: true, clearable: true } },
  'chosen, disabled': { props: { ...field, isShowArrow: true, disabled: true } },
})

testSamples(states)
