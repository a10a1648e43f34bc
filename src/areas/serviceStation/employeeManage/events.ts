import type { ChosenPlace } from '@/kit/places/chosenPlace'
import { EventBus, onAppEvent } from '@/runtime/emitter'
import { onUnload } from '@/runtime/lifecycle'

export type StaffTab = 'workMatter' | 'visitPlan'

declare module '@/runtime/emitter' {
  interface AppEvents {
    'update-visit-plan-list': StaffTab
    SELECTED_POI: Pick<ChosenPlace, 'address' | 'latitude' | 'longitude'>
  }
}

/** A form says this: when it goes, the tab that it belongs to loads again. */
export const reloadOnLeaving = (tab: StaffTab) => onUnload(() => EventBus.emit('update-visit-plan-list', tab))

export const reloadWhenTold = (tab: StaffTab, reload: () => unknown) =>
  onAppEvent('update-visit-plan-list', named => named === tab && reload())
