import MultipleSelect from '@/kit/presets/pickers/MultipleSelect.vue'
import { samples } from '@/gallery/samples'

const list = ['需求沟通', '试驾邀约', '合同签订', '其他'].map(name => ({ id: name, name }))
const goals = { title: '拜访目的', list }

export default samples(MultipleSelect, {
  goals: { props: { ...goals, defaultValues: '试驾邀约,其他' } },
  'with a text': { props: { ...goals, isSlot: true, defaultValues: '试驾邀约,看车,谈价' } },
  search: { props: { ...goals, hasSearch: true } },
  'from the server': { props: { title: '意向级别', labelName: 'desc', apiConfig: { typeId: 6 } } },
  empty: { props: { title: '拜访目的', list: [] } },
})
