import FormInput from '@/features/customerBook/FormInput/FormInput.vue'
import { samples } from '@/gallery/samples'

const name = { key: 'name', name: '姓名', placeholder: '请输入联系人姓名', required: true }
const phone = { key: 'phone', name: '联系电话', isShowCall: true, type: 'tel', maxlength: 15 }
const position = { key: 'position', name: '职位', placeholder: '请选择职位', isShowArrow: true }
const birthday = { key: 'birthday', name: '生日', isShowArrow: true }
const open = { canModify: true }

export default samples(FormInput, {
  empty: { props: { item: name, valueItem: { ...open, name: '' } } },
  phone: { props: { item: phone, valueItem: { ...open, phone: '+8613800138000' } } },
  'phone of a locked record': { props: { item: phone, valueItem: { phone: '13800138000' } } },
  chosen: { props: { item: position, valueItem: { ...open, position: '' } } },
  'chosen, can be cleared': {
    props: { item: { ...position, isShowClear: true }, valueItem: { ...open, position: '车队经理' } },
  },
  'locked row': { props: { item: { ...position, isDisabled: true }, valueItem: { position: '车队经理' } } },
  remark: { props: { item: { key: 'remark', name: '备注' }, valueItem: { ...open, remark: '' } } },
  birthday: { props: { item: birthday, valueItem: { ...open, birthday: '1990-05-01', dayType: 1 } } },
  'no birthday yet': { props: { item: birthday, valueItem: open } },
})
