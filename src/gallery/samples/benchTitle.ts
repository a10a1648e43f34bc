import BenchTitle from '@/features/workbench/benchTitle.vue'
import { samples } from '@/gallery/samples'

export default samples(BenchTitle, {
  'one organisation': { props: { orgName: '岚川销售服务中心' } },
  'several organisations': { props: { orgName: '岚川销售服务中心', isSingleOrg: false } },
})
