import FloatingButton from '@/kit/page/FloatingButton.vue'
import { samples } from '@/gallery/samples'

export default samples(FloatingButton, {
  plain: { props: { label: '新建' } },
  'with its text': { slots: { default: '新建客户' } },
})
