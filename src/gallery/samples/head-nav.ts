import HeadNav from '@/areas/digitalMarketing/clue/components/head-nav.vue'
import { samples } from '@/gallery/samples'

export default samples(HeadNav, {
  search: { props: { title: '话术库' } },
  'no search': { props: { title: '新增线索', NoSearch: true } },
})
