import diagnosisBtn from '@/areas/serviceStation/components/diagnosisBtn.vue'
import { samples } from '@/gallery/samples'

export default samples(diagnosisBtn, {
  'on Android only': { props: { orderDetailData: { truckVin: 'LKV12345678901234' } } },
})
