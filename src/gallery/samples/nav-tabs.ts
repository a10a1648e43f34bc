import NavTabs from '@/spare/nav-tabs.vue'
import { samples } from '@/gallery/samples'

const navArray = ['全部', '进行中', '已结束'].map((name, type) => ({ name, type }))

export default samples(NavTabs, { filled: { props: { navArray } }, empty: {} })
