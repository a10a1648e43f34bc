import { samples } from '@/gallery/samples'
import FilterButton from '@/kit/list/FilterButton.vue'

export default samples(FilterButton, {
  plain: { props: {} },
  active: { props: { active: true } },
  'icon only': { props: { iconOnly: true } },
})
