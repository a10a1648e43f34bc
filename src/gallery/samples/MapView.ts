import MapView from '@/kit/places/MapView.vue'
import { samples } from '@/gallery/samples'

const center = { longitude: 120.15, latitude: 30.27 }
const places = [
  { id: 1, name: '恒远物流有限公司', longitude: 120.14, latitude: 30.275 },
  { id: 2, name: '北岭砂石运输车队', longitude: 120.16, latitude: 30.262 },
]
const style = 'height: 360px'

export default samples(MapView, {
  empty: { props: { center, style } },
  places: { props: { center, places, chosen: 2, phone: center, style } },
})
