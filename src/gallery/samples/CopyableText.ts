import CopyableText from '@/kit/display/CopyableText.vue'
import { samples } from '@/gallery/samples'

export default samples(CopyableText, {
  number: { props: { label: '借件单号：', text: 'JJ202503120007', inline: true } },
  missing: { props: { label: '车架号：' } },
})
