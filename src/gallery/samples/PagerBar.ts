import PagerBar from '@/kit/list/PagerBar.vue'
import { samples } from '@/gallery/samples'

export default samples(PagerBar, {
  first: { props: { total: 20, pageSize: 8, pageNum: 1, prevText: '上一页' } },
})
