import ToneTag from '@/kit/display/ToneTag.vue'
import { samples } from '@/gallery/samples'

const tones = ['blue', 'green', 'amber', 'violet', 'red', 'teal', 'grey']

export default samples(
  ToneTag,
  Object.fromEntries(tones.map(tone => [tone, { props: { text: '审核中', tone } }])),
)
