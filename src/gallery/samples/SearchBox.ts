import SearchBox from '@/kit/list/SearchBox.vue'
import { samples } from '@/gallery/samples'

export default samples(SearchBox, {
  empty: { props: { placeholder: '客户名称 / 电话' } },
  'with a button': { props: { placeholder: '请输入车架号', action: '搜索' } },
  filled: { props: { modelValue: '恒远物流' } },
  'counts when left': { props: { modelValue: '恒远', countsOnBlur: true } },
  'capitals only': {
    props: {
      placeholder: '请输入车架号',
      autofocus: true,
      maxlength: 17,
      formatter: (typed: string) => typed.toUpperCase(),
    },
  },
})
