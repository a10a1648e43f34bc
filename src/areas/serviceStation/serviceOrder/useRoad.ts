/*
 * Works out a start point and the truck's point from reactive sources, then loads a driving route
 * and an address between them as one record. Both points are computed, so they follow the phone
 * and the order. The record gets them as its input and as the values it watches; no plan is made
 * until both exist.
 */
import { computed, type Ref } from 'vue'
import type { OrderInfo } from '@/api/serviceStation/serviceOrder'
import type { Point } from '@/device/location'
import { useRecord } from '@/kit/page/useRecord'
import { drivingRoute } from '@/services/mapService'
import { lookUp, text } from '@/services/regeo'
import { times } from '@/utils/money'
import type { Spot } from './position'

/** The road to the truck, if there is one, and the address of its start. */
async function plan(start: Spot, truck: Point) {
  // The two lookups run together. A failed address lookup turns into undefined, so only a failed
  // route can make the plan fail.
  const [road, answer] = await Promise.all([drivingRoute(start, truck), lookUp(start).catch(() => undefined)])
  return { road, address: text(answer?.regeocode?.formatted_address) || start.address }
}

/** The way to an order's truck, from the phone or else from the station. */
export function useRoad(phone: Ref<Point | undefined>, order: () => OrderInfo | undefined) {
  const start = computed((): Spot | undefined => {
    if (phone.value) return { ...phone.value, address: '' }
    const {
      serviceStationLongitude: longitude,
      serviceStationLatitude: latitude,
      serviceStationAddress: address = '',
    } = order() ?? {}
    // A missing or zero coordinate leaves no start at all.
    return longitude && latitude ? { longitude, latitude, address } : undefined
  })
  const truck = computed(() => {
    const held = order()
    return held && { longitude: held.truckLocationLongitude, latitude: held.truckLocationLatitude }
  })
  const route = useRecord(() => start.value && truck.value && plan(start.value, truck.value), {
    failed: false,
    watch: () => [start.value, truck.value],
  })
  const road = computed(() => route.data?.road)
  // Metres become kilometres: 12500 times 0.001 is 12.5.
  const distance = computed(() => times(road.value?.metres, 0.001))
  return { start, truck, route, road, distance }
}
