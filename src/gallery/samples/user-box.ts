import UserBox from '@/areas/svcdesk/exclusive/components/user-box.vue'
import { samples } from '@/gallery/samples'

const origin = { custName: '赵建国', custPhone: '13900139000' }

export default samples(UserBox, {
  plain: { props: { origin } },
  'high-quality': { props: { origin, customerType: 1 }, slots: { state: '待回访' } },
  seed: { props: { origin, customerType: 2 } },
  empty: {},
})
