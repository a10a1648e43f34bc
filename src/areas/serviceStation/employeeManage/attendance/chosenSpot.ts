import { handOver } from '@/kit/page/handOver'
import type { ChosenPlace } from '@/kit/places/chosenPlace'

/** Where a clock-in that is made up took place, as chosen on the map. */
export const chosenSpot = handOver<Pick<ChosenPlace, 'address' | 'latitude' | 'longitude'>>('SELECTED_POI')
