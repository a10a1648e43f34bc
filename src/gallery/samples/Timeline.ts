import { auditMarks } from '@/kit/display/timelineMarks'
import { samples } from '@/gallery/samples'
import VisitTimeline from './VisitTimeline.vue'

const visit = [
  { title: '出发 08:42', text: '岚川销售服务中心' },
  { title: '到达 09:30', text: '澄湾市临港区港城大道 88 号恒远物流园三期六号仓库二层调度中心' },
  { title: '结束拜访', mark: { future: true } },
]

export default samples(VisitTimeline, {
  dots: { props: { entries: visit } },
  'approval marks': {
    props: {
      entries: Object.entries(auditMarks).map(([title, mark]) => ({ title, text: '2026-12-01', mark })),
    },
  },
  empty: { props: { entries: [] } },
})
