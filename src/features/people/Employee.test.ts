import Employee from './Employee.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const config = { title: '选择转办人', rightText: '完成' }

const states = samples(Employee, {
  'one person': { props: { config } },
  'several people': { props: { config: { ...config, multiple: true } } },
})

testSamples(states)
