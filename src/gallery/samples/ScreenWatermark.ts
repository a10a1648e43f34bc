import ScreenWatermark from '@/kit/display/ScreenWatermark.vue'
import { samples } from '@/gallery/samples'

export default samples(ScreenWatermark, {
  screen: { props: { text: '林晓航-8000' } },
  block: { props: { text: '林晓航 13800138000', inBlock: true } },
})
