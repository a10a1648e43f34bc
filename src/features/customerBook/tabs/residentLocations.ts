import type { LocatedAddress, ResidentLocation } from '@/api/customerBook'
import type { Poi } from '@/api/mapService'
import { emptyRegion, placeWithNames } from '@/utils/regions'

/** A place where the customer can be found, as the tab works on it. */
export interface LocationCard {
  location: ResidentLocation
  /** Being changed. */
  isOpen: boolean
}

export const newLocation = (): ResidentLocation => ({
  type: 2,
  ...emptyRegion,
  address: '',
  fullAddress: '',
  longitude: '',
  latitude: '',
  remark: '',
  attachments: [],
  auditStatus: '',
})

/** The locations as the server has them now. Those that are being changed keep their input. */
export const reloaded = (
  cards: readonly LocationCard[],
  loaded: readonly ResidentLocation[],
): LocationCard[] => {
  const open = cards.filter(card => card.isOpen)
  return [
    ...loaded.map(
      location => open.find(card => card.location.id === location.id) ?? { location, isOpen: false },
    ),
    ...open.filter(card => !card.location.id),
  ]
}

/** What a found place says about an address. A region that the table lacks leaves the address as it was. */
export async function addressOf(found: Poi): Promise<Partial<LocatedAddress>> {
  const { place, isExact } = await placeWithNames(found.pname, found.cityname, found.adname)
  const { province, provinceName, city, cityName, area, areaName } = place
  const [longitude, latitude] = found.location.split(',')
  return {
    ...(province && { province, provinceName }),
    ...(city && { city, cityName }),
    ...(isExact && { area, areaName }),
    longitude,
    latitude,
    address: found.address,
  }
}
