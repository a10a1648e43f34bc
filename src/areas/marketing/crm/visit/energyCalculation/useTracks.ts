import { computed, toRaw } from 'vue'
import { trips, type ConditionRecord, type GpxRouteInfo, type Trip } from '@/api/marketing/energyCalculation'
import { useRecord } from '@/kit/page/useRecord'
import { readTrack } from './common'
import type { Tracks } from './component/mapData'

/** The tracks of a condition, which load again for another one. `take` gets each track with its file. */
export function useTracks(
  condition: () => Partial<ConditionRecord> | undefined,
  take: (trip: Trip, track: GpxRouteInfo, file: string) => void = () => {},
) {
  const [out, back] = trips.map(trip =>
    useRecord(
      async () => {
        const file = condition()?.[`${trip}Gpx`]
        return file ? { file, track: await readTrack(file) } : undefined
      },
      {
        failed: false,
        watch: () => toRaw(condition()),
        loaded: ({ track, file }) => take(trip, track, file),
      },
    ),
  )
  return {
    tracks: computed((): Tracks => ({ out: out.data?.track, back: back.data?.track })),
    /** Waits for both tracks, and loads failed ones again. */
    complete: () => Promise.all([out.retry(), back.retry()]),
  }
}
