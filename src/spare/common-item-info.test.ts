/*
 * Hands the shared sample tests one row in five states, from empty to a control of its own.
 */
import CommonItemInfo from './common-item-info.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

/**
 * The samples share this object, so they spread it to add a flag and must not change it.
 */
const valueItem = { name: '出发地址', placeholder: '请输入出发地址', required: true, showArrow: true }

const states = samples(CommonItemInfo, {
  empty: { props: { valueItem } },
  filled: { props: { valueItem, value: '澄湾市 临港区' }, slots: { 'right-view': 'UTC+8' } },
  'read-only': { props: { valueItem: { ...valueItem, showTips: true }, value: '澄湾市 临港区' } },
  greyed: { props: { valueItem: { ...valueItem, isDisabled: true }, value: '澄湾市 临港区' } },
  'own control': { props: { valueItem, isSlot: true }, slots: { default: '…' } },
})

testSamples(states)
