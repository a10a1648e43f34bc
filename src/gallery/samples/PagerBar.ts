import PagerBar from '@/kit/list/PagerBar.vue'
import { samples } from '@/gallery/samples'

export default samples(PagerBar, {
  first: { props: { total: 20, pageSize: 8, pageNum: 1, prevText: '上一页' } },
  'with first and last page': {
    props: { total: 40, pageSize: 8, pageNum: 3, ends: true },
  },
})
