import SectionTitle from '@/kit/page/SectionTitle.vue'
import { samples } from '@/gallery/samples'

export default samples(SectionTitle, { titled: { props: { title: '基础信息' } } })
