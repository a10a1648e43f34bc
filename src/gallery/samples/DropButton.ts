import { samples } from '@/gallery/samples'
import DropButton from '@/kit/list/DropButton.vue'

const slots = { default: '华东分公司' }

export default samples(DropButton, {
  plain: { slots },
  active: { props: { active: true }, slots },
  locked: { props: { locked: true }, slots },
})
