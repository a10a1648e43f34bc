import { computed, type Ref } from 'vue'
import { planRoute, type OrderInfo } from '@/api/serviceStation/serviceOrder'
import type { Point } from '@/device/location'
import { useRecord } from '@/kit/page/useRecord'
import { times } from '@/utils/money'
import type { Spot } from './position'

/** The way to an order's truck, from the phone or else from the station. */
export function useRoad(phone: Ref<Point | undefined>, order: () => OrderInfo | undefined) {
  const start = computed((): Spot | undefined => {
    if (phone.value) return { ...phone.value, address: '' }
    const {
      serviceStationLongitude: longitude,
      serviceStationLatitude: latitude,
      serviceStationAddress: address = '',
    } = order() ?? {}
    return longitude && latitude ? { longitude, latitude, address } : undefined
  })
  const truck = computed(() => {
    const held = order()
    return held && { longitude: held.truckLocationLongitude, latitude: held.truckLocationLatitude }
  })
  const route = useRecord(
    () => start.value && truck.value && planRoute({ from: start.value, to: truck.value }),
    { failed: false, watch: () => [start.value, truck.value] },
  )
  /** None while it isn't known, or where no road leads to the truck. */
  const road = computed(() => (route.data?.points.length ? route.data : undefined))
  const distance = computed(() => times(road.value?.metres, 0.001))
  return { start, truck, route, road, distance }
}
