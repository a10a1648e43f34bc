import CommonItemInfo from '@/features/visits/common-item-info.vue'
import { samples } from '@/gallery/samples'

const valueItem = { name: '出发地址', placeholder: '请输入出发地址', required: true, showArrow: true }

export default samples(CommonItemInfo, {
  empty: { props: { valueItem } },
  filled: { props: { valueItem, value: '澄湾市 临港区' }, slots: { 'right-view': 'UTC+8' } },
  'read-only': { props: { valueItem: { ...valueItem, showTips: true }, value: '澄湾市 临港区' } },
  greyed: { props: { valueItem: { ...valueItem, isDisabled: true }, value: '澄湾市 临港区' } },
  'own control': { props: { valueItem, isSlot: true }, slots: { default: '…' } },
})
