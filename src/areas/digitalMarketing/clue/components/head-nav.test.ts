/*
 * Runs the gallery samples of `HeadNav`, with and without `NoSearch`, as tests.
 */
import HeadNav from './head-nav.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const states = samples(HeadNav, {
  search: { props: { title: '话术库' } },
  'no search': { props: { title: '新增线索', NoSearch: true } },
})

testSamples(states)
