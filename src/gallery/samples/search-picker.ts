import SearchPicker from '@/kit/presets/pickers/search-picker.vue'
import { samples } from '@/gallery/samples'

const picker = {
  isShow: true,
  title: '请选择服务站',
  placeholder: '请输入服务站名称',
  pickerName: 'franchiseeName',
  listAll: ['岚川服务站', '澄湾服务站', '北岭服务站', '岚川服务站'].map((franchiseeName, id) => ({
    id,
    franchiseeName,
  })),
}

export default samples(SearchPicker, {
  stations: { props: picker },
  hint: { props: { ...picker, prompt: '仅显示营业中的服务站' } },
  'no search': { props: { ...picker, noSearch: true } },
})
