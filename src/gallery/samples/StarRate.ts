import StarRate from '@/kit/form/StarRate.vue'
import { samples } from '@/gallery/samples'

export default samples(StarRate, {
  'none given': { props: { modelValue: 0 } },
  four: { props: { modelValue: 4 } },
})
