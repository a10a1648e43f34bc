/*
 * Hands the shared sample tests a select without a value, with a known or unknown one, and
 * disabled.
 */
import FormSelect2 from './FormSelect2.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

/**
 * The ids are text while the samples pass numbers, and the second entry has no name.
 */
const arr = [{ id: '5', name: '需求沟通' }, { id: '6' }]

const states = samples(FormSelect2, {
  empty: { props: { placeholder: '请选择意向级别', arr } },
  filled: { props: { value: 5, arr } },
  'unknown value': { props: { value: 7, arr } },
  disabled: { props: { value: 5, arr, disabled: true } },
})

testSamples(states)
