/*
 * Runs the gallery's samples of this component, given empty `tools`, as tests.
 */
import AssistantFunctionsTabsItem from './assistantFunctionsTabsItem.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const states = samples(AssistantFunctionsTabsItem, { tools: {} })

testSamples(states)
