import { samples } from '@/gallery/samples'
import InfoDialog from '@/kit/sheets/InfoDialog.vue'

export default samples(InfoDialog, {
  open: { props: { show: true, title: '顺捷物流简报' }, slots: { default: '近期未拜访该客户' } },
})
