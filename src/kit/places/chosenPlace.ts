import type { Point } from '@/device/location'
import { handOver } from '@/kit/page/handOver'
import type { Place } from '@/utils/regions'

export type ChosenPlace = Point & Omit<Place, 'cityValue'> & { address: string }

/** The place that `LocationMap` leaves for the page below. */
export const mapLocationData = handOver<ChosenPlace>('mapLocationData')
