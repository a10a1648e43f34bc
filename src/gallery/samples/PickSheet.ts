import PickSheet from '@/kit/sheets/PickSheet.vue'
import { samples } from '@/gallery/samples'

const models = [
  { dicCode: 'K1', dicValue: 'K1 牵引车 6x4' },
  { dicCode: 'K3', dicValue: 'K3 自卸车 8x4' },
  { dicCode: 'K5', dicValue: 'K5 载货车 4x2' },
]

export default samples(PickSheet, {
  'a choice': { props: { show: true, title: '选择车型', items: models, chosen: 'K3 自卸车 8x4' } },
  many: {
    props: {
      show: true,
      title: '选择车型',
      items: Array.from({ length: 60 }, (_, index) => ({ dicValue: `K${index} 牵引车` })),
      chosen: 'K50 牵引车',
    },
  },
  empty: { props: { show: true, title: '选择车型' } },
  'long text': {
    props: {
      show: true,
      title: '选择车型',
      items: [{ dicValue: 'K1 牵引车 6x4 高顶双卧 560 马力 国六 液力缓速器 自动变速箱 港口版' }],
    },
  },
})
