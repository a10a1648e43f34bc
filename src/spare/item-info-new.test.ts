/*
 * Hands the shared sample tests the row with and without a value, with an unlisted code, an icon
 * and its own control.
 */
import ItemInfoNew from './item-info-new.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'
import IconUser from '~icons/lucide/user'

/**
 * The sample with its own control passes isSlot as false, where CommonItemInfo's passes true.
 */
const states = samples(ItemInfoNew, {
  empty: { props: { name: '客户名称' } },
  filled: { props: { name: '客户名称', infoValue: '恒远物流有限公司', tipsType: false } },
  'unknown code': { props: { name: '拜访类型', infoType: 'visitType', infoValue: 99 } },
  icon: { props: { icon: IconUser, infoValue: '陈立', required: false } },
  'own control': { props: { name: '联系电话', isSlot: false }, slots: { default: '…' } },
})

testSamples(states)
