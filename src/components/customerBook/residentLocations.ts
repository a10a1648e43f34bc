import type { LocatedAddress, ResidentLocation } from '@/api/customerBook'
import type { Poi } from '@/api/mapService'
import { loadRegions } from '@/utils/regions'

/** A place where the customer can be found, as the tab works on it. */
export interface LocationCard {
  location: ResidentLocation
  /** Being changed. */
  isOpen: boolean
}

export const newLocation = (): ResidentLocation => ({
  type: 2,
  province: '',
  provinceName: '',
  city: '',
  cityName: '',
  area: '',
  areaName: '',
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

/** What a found place says about an address: only the regions that the table knows. */
export async function addressOf({
  pname,
  cityname,
  adname,
  location,
  address,
}: Poi): Promise<Partial<LocatedAddress>> {
  const province = (await loadRegions()).find(({ name }) => name === pname)
  const cities = province?.childs ?? []
  /** A municipality has entries of its own between itself and its districts. */
  const city =
    cities.find(({ name }) => name === cityname) ??
    (pname === cityname
      ? cities.find(({ childs }) => childs?.some(({ name }) => name === adname))
      : undefined)
  const area = city?.childs?.find(({ name }) => name === adname)
  const [longitude, latitude] = location.split(',')
  return {
    ...(province && { province: province.code, provinceName: province.name }),
    ...(city && { city: city.code, cityName: city.name }),
    ...(area && { area: area.code, areaName: area.name }),
    longitude,
    latitude,
    address,
  }
}
