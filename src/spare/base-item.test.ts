/*
 * Hands the shared sample tests a row whose slot holds the control, once required and once with
 * showTips.
 */
import BaseItem from './base-item.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const states = samples(BaseItem, {
  'own control': { props: { valueItem: { name: '拜访内容', required: true } }, slots: { default: '…' } },
  'read-only': { props: { valueItem: { name: '拜访内容', showTips: true } }, slots: { default: '…' } },
})

testSamples(states)
