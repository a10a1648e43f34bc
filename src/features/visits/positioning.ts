import { pick } from 'es-toolkit'
import type { Address } from '@/api/customerBook'
import type { VisitAddress } from '@/api/visits'
import { locateWithin, type PlaceSource } from '@/services/location'
import { withoutNames } from '@/services/worldAddress'
import { addressFields } from '@/utils/regions'
import { regionText } from './visitRecord'

/** How a step locates the phone. */
export interface Positioning {
  /** Milliseconds, after which the step goes on without a position. */
  limit: number
  /** Whether a position that is found later is still taken over. */
  lateCounts?: boolean
  source?: PlaceSource
}

/**
 * Returns whether the street is still the one that the phone has found. `positioningAddress` has the region's names and the
 * street.
 */
function isAsFound({ positioningAddress = '', provinceName, cityName, areaName, address }: VisitAddress) {
  const plain = (text: string) => text.replace(/[\s,，]/g, '')
  const found = withoutNames(positioningAddress, [provinceName, cityName, areaName])
  return Boolean(address || !(provinceName || cityName)) && plain(found) === plain(address)
}

/**
 * Returns whether the user has entered the place, so that the phone doesn't locate it again. A region without a position
 * comes from a customer, and a street without a region was typed.
 */
export const isEntered = (point: VisitAddress) =>
  Boolean(point.positioningAddress || !point.provinceName) && !isAsFound(point)

/** Returns region and street of a found place. Where the map knows no city, a typed one stays within its state. */
function addressOf(found: Address, { provinceName, cityName, areaName }: Address) {
  const keepsCity = !found.areaName && found.provinceName === provinceName && found.cityName === cityName
  return { ...pick(found, addressFields), ...(keepsCity && { areaName }) }
}

/**
 * Writes the phone's position into a point. Region and street are replaced too, unless the user has entered them.
 * Without an address, the position still counts for the kilometres.
 */
export const takePosition = (point: () => VisitAddress, { limit, ...options }: Positioning) =>
  locateWithin(
    limit,
    ({ longitude, latitude, ...place }) => {
      if (!longitude) return
      Object.assign(point(), { longitude, latitude })
      const positioningAddress = regionText(place) + place.address
      if (positioningAddress)
        Object.assign(point(), isAsFound(point()) && addressOf(place, point()), { positioningAddress })
    },
    options,
  )
