import CreditRing from '@/features/workbench/CreditRing.vue'
import { samples } from '@/gallery/samples'

const credit = { overdraft: 500_000, usedCredit: 158_500, availableCredit: 341_500 }

export default samples(CreditRing, {
  large: { props: { credit } },
  small: { props: { credit, size: 44 } },
  empty: {},
})
