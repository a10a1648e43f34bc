import HeaderNav from '@/spare/header-nav.vue'
import { samples } from '@/gallery/samples'
import IconFilter from '~icons/lucide/sliders-horizontal'

export default samples(HeaderNav, {
  title: { props: { title: '预约单' } },
  search: { props: { ifSearch: true } },
  'texts at both ends': {
    props: { title: '钱包', leftIcon: null, leftText: '取消', rightText: '明细' },
  },
  'icon and room above': {
    props: { title: '待办', rightIcon: IconFilter, extraHeight: 40 },
  },
  picture: { props: { title: '待办', rightImage: '/icon.svg', bgImage: '/icon.svg', bgColor: '#fff' } },
})
