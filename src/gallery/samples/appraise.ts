import Appraise from '@/areas/svcdesk/components/appraise.vue'
import { samples } from '@/gallery/samples'

const visitInfo = {
  visitNo: 'V1001',
  custName: '陈立',
  deviceList: [{ deviceCode: 'LKV1' }, { deviceCode: 'LKV2' }],
}

export default samples(Appraise, {
  faces: { props: { class: 'card', visitInfo } },
  stars: { props: { class: 'card', visitInfo, visitNode: '60' } },
})
