import MapView from '@/kit/places/MapView.vue'
import { samples } from '@/gallery/samples'

const center = { longitude: 120.15, latitude: 30.27 }
const places = [
  { id: 1, name: '恒远物流有限公司', longitude: 120.14, latitude: 30.275 },
  { id: 2, name: '北岭砂石运输车队', longitude: 120.16, latitude: 30.262 },
]
const style = 'height: 360px'

const track = [0, 3, 1, 5, 4].map((north, east) => ({
  longitude: 120.1 + east / 50,
  latitude: 30.25 + north / 100,
}))
const outline = [track[0], track[1], track[3], track[4], { longitude: 120.19, latitude: 30.22 }, track[0]]
const crowd = Array.from({ length: 30 }, (_, id) => ({
  id,
  longitude: 120.11 + ((id * 7) % 13) ** 2 / 2000,
  latitude: 30.24 + (id % 5) ** 2 / 400,
  ...(id % 2 ? { sign: '客', tone: 'amber' } : { sign: '站', tone: 'teal' }),
}))

export default samples(MapView, {
  empty: { props: { center, style } },
  route: {
    props: {
      style,
      fit: track,
      lines: [{ points: track, color: '#01BD01' }],
      places: [
        { ...track[0], id: 1, sign: '起', tone: 'green', name: '岚川服务站' },
        { ...track[4], id: 2, sign: '终', tone: 'red', name: '北岭矿区' },
      ],
    },
  },
  resources: {
    props: {
      style,
      fit: outline,
      lines: [{ points: outline, color: '#FF0000', width: 2 }],
      places: crowd,
      clusters: true,
    },
  },
  places: { props: { center, places, chosen: 2, phone: center, style } },
})
