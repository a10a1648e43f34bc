import Tabs from '@/areas/digitalMarketing/clue/components/tabs.vue'
import { samples } from '@/gallery/samples'

const tabList = ['全部', '开场白', '需求', '异议', '促成'].map(name => ({ name }))

export default samples(Tabs, {
  four: { props: { tabList: tabList.slice(0, 4) } },
  five: { props: { tabList } },
})
