import FrameDialog from '@/kit/sheets/FrameDialog.vue'
import { samples } from '@/gallery/samples'

export default samples(FrameDialog, {
  open: { props: { show: true, title: '选择关闭原因' }, slots: { default: '客户已从其他渠道购车' } },
  'long content': { props: { show: true }, slots: { default: '客户已从其他渠道购车。'.repeat(200) } },
  'own buttons': {
    props: { show: true, cancelText: '再想想', confirmText: '关闭线索', confirmDisabled: true },
    slots: { default: '请先选择关闭原因' },
  },
})
