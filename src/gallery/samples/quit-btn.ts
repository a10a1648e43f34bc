import QuitBtn from '@/kit/presets/rows/quit-btn.vue'
import { samples } from '@/gallery/samples'

export default samples(QuitBtn, { plain: { slots: { default: '退出登录' } } })
