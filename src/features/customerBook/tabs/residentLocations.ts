import { cloneDeep, isEqual, pick } from 'es-toolkit'
import type { ResidentLocation } from '@/api/customerBook'
import { addressFields, emptyRegion } from '@/utils/regions'

/** A place where the customer can be found, as the tab works on it. */
export interface LocationCard {
  location: ResidentLocation
  /** As the server had it when last asked. A new one isn't there yet. */
  stored?: ResidentLocation
  /** Being changed. */
  isOpen: boolean
  /** Its place is being chosen on the map, maybe since before a restart. */
  isOnMap?: boolean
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

/** The fields that only make sense together. */
const parts = [
  [...addressFields, 'fullAddress', 'longitude', 'latitude'],
  ['remark'],
  ['attachments'],
] as const

/** What the user has left alone becomes what a colleague has made of it. */
function followed(card: LocationCard, now: ResidentLocation) {
  const { location, stored } = card
  for (const part of parts)
    if (stored && isEqual(pick(location, part), pick(stored, part))) Object.assign(location, pick(now, part))
  card.stored = cloneDeep(now)
  return card
}

/** The locations as the server has them now. Those that are being changed keep their input, also one that a colleague has deleted. */
export const reloaded = (
  cards: readonly LocationCard[],
  loaded: readonly ResidentLocation[],
): LocationCard[] => {
  const open = cards.filter(card => card.isOpen)
  return [
    ...loaded.map(location => {
      const card = open.find(one => one.location.id === location.id)
      return card ? followed(card, location) : { location, stored: cloneDeep(location), isOpen: false }
    }),
    ...open.filter(({ location }) => !loaded.some(one => one.id === location.id)),
  ]
}
