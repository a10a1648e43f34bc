import ReasonSheet from '@/kit/sheets/ReasonSheet.vue'
import { samples } from '@/gallery/samples'

export default samples(ReasonSheet, {
  empty: {
    props: { show: true, about: 1, subject: '恒远物流', title: '取消原因', placeholder: '请输入取消原因' },
  },
  filled: {
    props: { show: true, about: 1, title: '退货原因', initial: '配件型号不符', missing: '请输入退货原因' },
  },
  optional: {
    props: { show: true, about: 1, title: '审批意见', submitTitle: '同意', optional: true, maxlength: 50 },
  },
  busy: { props: { show: true, about: 1, title: '退货原因', initial: '配件型号不符', busy: true } },
})
