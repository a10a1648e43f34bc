import QuitBtn from '@/components/quit-btn/index.vue'
import { samples } from '@/gallery/samples'

export default samples(QuitBtn, { plain: { slots: { default: '退出登录' } } })
