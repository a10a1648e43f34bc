/*
 * Runs the gallery samples of `Tabs` as tests, with four tabs and with five.
 */
import Tabs from './tabs.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const tabList = ['全部', '开场白', '需求', '异议', '促成'].map(name => ({ name }))

const states = samples(Tabs, {
  four: { props: { tabList: tabList.slice(0, 4) } },
  five: { props: { tabList } },
})

testSamples(states)
