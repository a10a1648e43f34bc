import FloatingButton from '@/components/FloatingButton.vue'
import { samples } from '@/gallery/samples'

export default samples(FloatingButton, { plain: { slots: { default: '新建客户' } } })
