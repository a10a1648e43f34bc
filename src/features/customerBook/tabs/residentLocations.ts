import { cloneDeep, isEqual, pick } from 'es-toolkit'
import type { ResidentLocation } from '@/api/customerBook'
import { addressFields, emptyRegion } from '@/utils/regions'

/** A place where the customer can be found, as a card of the tab. */
export interface LocationCard {
  location: ResidentLocation
  /** The location as last loaded. A new one has none. */
  stored?: ResidentLocation
  /** Whether the user is editing it. */
  isOpen: boolean
  /** Whether its place is being chosen on the map. */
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

/** Fields that change together. */
const fieldGroups = [
  [...addressFields, 'fullAddress', 'longitude', 'latitude'],
  ['remark'],
  ['attachments'],
] as const

/** Takes over a colleague's changes, except in fields that the user has changed. */
function updateCard(card: LocationCard, now: ResidentLocation) {
  const { location, stored } = card
  for (const fields of fieldGroups)
    if (stored && isEqual(pick(location, fields), pick(stored, fields)))
      Object.assign(location, pick(now, fields))
  card.stored = cloneDeep(now)
  return card
}

/** Returns the cards after a reload. Open cards keep their input, also where the location was deleted. */
export const cardsAfterLoad = (
  cards: readonly LocationCard[],
  loaded: readonly ResidentLocation[],
): LocationCard[] => {
  const open = cards.filter(card => card.isOpen)
  return [
    ...loaded.map(location => {
      const card = open.find(one => one.location.id === location.id)
      return card ? updateCard(card, location) : { location, stored: cloneDeep(location), isOpen: false }
    }),
    ...open.filter(({ location }) => !loaded.some(one => one.id === location.id)),
  ]
}
