import FloatingButton from '@/kit/page/FloatingButton.vue'
import { samples } from '@/gallery/samples'

export default samples(FloatingButton, { plain: { slots: { default: '新建客户' } } })
