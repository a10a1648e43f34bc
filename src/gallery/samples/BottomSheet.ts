import { samples } from '@/gallery/samples'
import BottomSheet from '@/kit/sheets/BottomSheet.vue'

const slots = { default: '周三再来' }

export default samples(BottomSheet, {
  open: { props: { show: true, title: '备注' }, slots },
  'with a button': { props: { show: true, title: '备注', submitTitle: '保存' }, slots },
  'button disabled': {
    props: { show: true, title: '备注', submitTitle: '保存', submitDisabled: true },
    slots,
  },
})
