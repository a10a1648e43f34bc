import { samples } from '@/gallery/samples'
import RecordView from '@/kit/page/RecordView.vue'

const record = (status: string) => ({ status })

export default samples(RecordView as object, {
  loading: { props: { record: record('loading'), loading: '正在查询...' } },
  ready: { props: { record: record('ready') }, slots: { default: '工单详情' } },
  missing: { props: { record: record('missing'), what: '工单' } },
  failed: { props: { record: record('failed') } },
})
