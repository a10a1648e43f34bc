import { samples } from '@/gallery/samples'
import ExpandButton from '@/kit/page/ExpandButton.vue'

export default samples(ExpandButton, {
  folded: { props: { modelValue: false } },
  'own text': { props: { modelValue: false, text: '展开更多' } },
  expanded: { props: { modelValue: true } },
})
