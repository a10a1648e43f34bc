import { pick } from 'es-toolkit'
import type { VisitAddress } from '@/api/visits'
import { locateWithin, type PlaceSource } from '@/services/location'
import { without } from '@/services/worldAddress'
import { addressFields } from '@/utils/regions'
import { regionText } from './visitRecord'

/** How a step finds out where the phone is. */
export interface Positioning {
  /** Milliseconds. Then the step goes on without. */
  limit: number
  lateCounts?: boolean
  source?: PlaceSource
}

/**
 * The street is what the phone has found beside the names of the region: the user has changed nothing. Choosing a region
 * empties the street.
 */
function isAsFound({ positioningAddress = '', provinceName, cityName, areaName, address }: VisitAddress) {
  const plain = (text: string) => text.replace(/[\s,，]/g, '')
  const found = without(positioningAddress, [provinceName, cityName, areaName])
  return Boolean(address || !(provinceName || cityName)) && plain(found) === plain(address)
}

/**
 * The user has entered the place by hand, so it isn't to be looked up anew. A region without a position is a customer's,
 * a street without a region is typed.
 */
export const isEntered = (point: VisitAddress) =>
  Boolean(point.positioningAddress || !point.provinceName) && !isAsFound(point)

/**
 * Notes in a point where the phone is now. Region and street stay as the user has entered them; those that the phone has
 * found may be an hour old, from before the way. The kilometres count also where no address is found.
 */
export const takePosition = (point: () => VisitAddress, { limit, ...options }: Positioning) =>
  locateWithin(
    limit,
    ({ longitude, latitude, ...place }) => {
      if (!longitude) return
      Object.assign(point(), { longitude, latitude })
      const positioningAddress = regionText(place) + place.address
      if (positioningAddress)
        Object.assign(point(), isAsFound(point()) && pick(place, addressFields), { positioningAddress })
    },
    options,
  )
