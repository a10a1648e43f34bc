import QuitBtn from '@/spare/quit-btn.vue'
import { samples } from '@/gallery/samples'

export default samples(QuitBtn, { plain: { slots: { default: '退出登录' } } })
