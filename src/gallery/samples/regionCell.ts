import RegionCell from '@/spare/regionCell.vue'
import { samples } from '@/gallery/samples'

export default samples(RegionCell, {
  empty: {},
  required: { props: { required: true } },
  disabled: { props: { disabled: true } },
})
