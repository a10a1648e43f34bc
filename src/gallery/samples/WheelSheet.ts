import WheelSheet from '@/kit/sheets/WheelSheet.vue'
import { samples } from '@/gallery/samples'

const parts = [
  { no: 'A-100 保险杠', colours: [{ no: 'A-100 保险杠-珍珠白' }, { no: 'A-100 保险杠-曜石黑' }] },
  { no: 'B-200 滤芯', colours: [] },
  {
    no: 'C-300 尾灯',
    colours: [{ no: 'C-300 尾灯-左侧组合灯带支架与线束' }, { no: 'C-300 尾灯-右侧组合灯带支架与线束' }],
  },
]

const wheels = { show: true, title: '添加配件', items: parts, textKey: 'no', childKey: 'colours' }

export default samples(WheelSheet, {
  'two wheels': { props: wheels },
  'from a position': { props: { ...wheels, start: [2, 1] } },
  busy: { props: { ...wheels, busy: true } },
  empty: { props: { ...wheels, items: [] } },
  'own button': { props: { ...wheels, submitTitle: '添加' } },
})
