import ItemInfoMap from '@/features/visits/item-info-map.vue'
import { samples } from '@/gallery/samples'
import IconMap from '~icons/lucide/map'

const props = { icon: IconMap, infoType: 'province', isHint: true }

export default samples(ItemInfoMap, {
  empty: { props },
  filled: { props: { ...props, cityValueProp: '江苏省 南京市 鼓楼区' } },
  'finds itself': { props: { ...props, infoType: 'tomorrowPlanProvince' } },
  'only located': { props: { ...props, isHint: false } },
  'only chosen': { props: { ...props, isRefresh: false } },
})
