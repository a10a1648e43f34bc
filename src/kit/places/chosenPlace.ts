import type { Point } from '@/device/location'
import { stored } from '@/device/storage'
import type { Place } from '@/utils/regions'

export type ChosenPlace = Point & Omit<Place, 'cityValue'> & { address: string }

/** The place that `LocationMap` leaves for the page below. */
export const mapLocationData = stored<ChosenPlace>('mapLocationData', { until: 'restart' })
