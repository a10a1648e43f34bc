import FormRow from '@/kit/form/FormRow.vue'
import { samples } from '@/gallery/samples'
import IconUser from '~icons/lucide/user'

export default samples(FormRow, {
  empty: { props: { label: '拜访目的', placeholder: '请选择', arrow: true, required: true } },
  filled: { props: { label: '拜访目的', value: '需求沟通、试驾邀约', arrow: true, required: true } },
  'read-only': { props: { label: '客户类型', value: 'A类', arrow: true, readOnlyTip: '该选项暂不支持修改' } },
  disabled: { props: { label: '客户类型', value: 'A类', arrow: true, disabled: true } },
  'long text': {
    props: {
      label: '地址',
      value: '澄湾市临港区港城大道 88 号恒远物流园三期六号仓库二层调度中心',
      arrow: true,
    },
  },
  'label on top': { props: { label: '备注', layout: 'top', placeholder: '请输入内容' } },
  icon: { props: { icon: IconUser, value: '陈立', required: true } },
  clearable: { props: { label: '国家', value: '泰国', arrow: true, clearable: true } },
})
