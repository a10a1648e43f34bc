/*
 * Hands two states of the number input, one decimal and one whole, to `testSamples`.
 */
import NumberFormatInput from './numberFormatInput.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const states = samples(NumberFormatInput, {
  decimal: { props: { value: 1234.5, decimalCount: 3 } },
  whole: { props: { value: 1234, isDecimal: false } },
})

testSamples(states)
