import LabelChip from '@/kit/display/LabelChip.vue'
import { samples } from '@/gallery/samples'

const labelInfo = { labelId: 7, labelName: '价格敏感' }

export default samples(LabelChip, {
  free: { props: { labelInfo } },
  chosen: { props: { labelInfo, existenceIdArr: [7] } },
  deletable: { props: { labelInfo, existenceIdArr: [7], isCancel: true } },
})
