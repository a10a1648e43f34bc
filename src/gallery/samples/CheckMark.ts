import { samples } from '@/gallery/samples'
import CheckMark from '@/kit/form/CheckMark.vue'

export default samples(CheckMark, {
  empty: {},
  checked: { props: { checked: true } },
  square: { props: { checked: true, square: true } },
})
