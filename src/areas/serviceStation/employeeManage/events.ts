import type { ChosenPlace } from '@/kit/places/chosenPlace'

declare module '@/runtime/emitter' {
  interface AppEvents {
    SELECTED_POI: Pick<ChosenPlace, 'address' | 'latitude' | 'longitude'>
  }
}
