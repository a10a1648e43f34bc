import { handOver } from '@/kit/page/handOver'
import type { ChosenPlace } from '@/kit/places/chosenPlace'

/** The place on the map that the user has chosen for a missed clock-in. */
export const chosenSpot = handOver<Pick<ChosenPlace, 'address' | 'latitude' | 'longitude'>>('SELECTED_POI')
