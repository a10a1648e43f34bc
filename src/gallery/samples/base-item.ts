import BaseItem from '@/features/visits/base-item.vue'
import { samples } from '@/gallery/samples'

export default samples(BaseItem, {
  'own control': { props: { valueItem: { name: '拜访内容', required: true } }, slots: { default: '…' } },
  'read-only': { props: { valueItem: { name: '拜访内容', showTips: true } }, slots: { default: '…' } },
})
