import DictRow from '@/kit/form/DictRow.vue'
import { samples } from '@/gallery/samples'

const entries = [
  { dicCode: '1', dicValue: 'A类' },
  { dicCode: '2', dicValue: 'B类' },
  { dicCode: '3', dicValue: '重点跟进的长期合作大型物流企业客户（含全部子公司车队）' },
]
const row = { label: '客户类型', placeholder: '请选择客户类型', entries, modelValue: '' }

export default samples(DictRow, {
  empty: { props: { ...row, required: true } },
  filled: { props: { ...row, modelValue: 2 } },
  'long text': { props: { ...row, modelValue: '3' } },
  'unknown code': { props: { ...row, modelValue: '9' } },
  'read-only': { props: { ...row, modelValue: '1', readOnlyTip: '该信息暂不能被修改' } },
  disabled: { props: { ...row, modelValue: '1', disabled: true, readOnlyTip: '该信息暂不能被修改' } },
  'label on top': { props: { ...row, layout: 'top' } },
  'own title of the sheet': { props: { ...row, sheetTitle: '客户分级' } },
})
