import WheelSheet from '@/kit/sheets/WheelSheet.vue'
import { samples } from '@/gallery/samples'

const models = [
  { dicCode: 'K1', dicValue: 'K1 牵引车 6x4' },
  { dicCode: 'K3', dicValue: 'K3 自卸车 8x4' },
  { dicCode: 'K5', dicValue: 'K5 载货车 4x2' },
]
const parts = [
  { no: 'A-100 保险杠', colours: [{ no: 'A-100 保险杠-珍珠白' }, { no: 'A-100 保险杠-曜石黑' }] },
  { no: 'B-200 滤芯', colours: [] },
  {
    no: 'C-300 尾灯',
    colours: [{ no: 'C-300 尾灯-左侧组合灯带支架与线束' }, { no: 'C-300 尾灯-右侧组合灯带支架与线束' }],
  },
]

export default samples(WheelSheet, {
  'one wheel': { props: { show: true, title: '选择车型', items: models } },
  'from a position': { props: { show: true, title: '选择车型', items: models, start: [1] } },
  'two wheels': {
    props: { show: true, title: '添加配件', items: parts, textKey: 'no', childKey: 'colours' },
  },
  busy: { props: { show: true, title: '选择车型', items: models, busy: true } },
  empty: { props: { show: true, title: '选择车型' } },
  'long text': {
    props: {
      show: true,
      title: '选择车型',
      items: [{ dicValue: 'K1 牵引车 6x4 高顶双卧 560 马力 国六 液力缓速器 自动变速箱 港口版' }],
    },
  },
  'own button': { props: { show: true, title: '选择车型', items: models, submitTitle: '添加' } },
})
