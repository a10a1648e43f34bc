import ActionBar from '@/kit/page/ActionBar.vue'
import { samples } from '@/gallery/samples'

export default samples(ActionBar, {
  text: { slots: { default: '已选 3 项' } },
  ended: { props: { ended: true } },
})
