import { onUnmounted } from 'vue'

/**
 * The payload of each app event. The module that emits an event declares it:
 *
 *     declare module '@/runtime/emitter' {
 *       interface AppEvents { switchOrgSuccess: void }
 *     }
 */
export interface AppEvents {}
type AppEvent = keyof AppEvents

type Handler<Event extends AppEvent> = (payload: AppEvents[Event]) => unknown
const handlers = new Map<AppEvent, Set<Handler<any>>>()

/** Events for parts of the app that don't import each other. */
export const EventBus = {
  /** Returns a function that removes this listener. */
  on<Event extends AppEvent>(event: Event, handler: Handler<Event>) {
    if (!handlers.has(event)) handlers.set(event, new Set())
    handlers.get(event)!.add(handler)
    return () => void handlers.get(event)?.delete(handler)
  },
  emit<Event extends AppEvent>(
    event: Event,
    ...[payload]: AppEvents[Event] extends void ? [] : [AppEvents[Event]]
  ) {
    handlers.get(event)?.forEach(handler => handler(payload))
  },
}

/** Listens to an app event until the component is unmounted. */
export function onAppEvent<Event extends AppEvent>(event: Event, handler: Handler<Event>) {
  onUnmounted(EventBus.on(event, handler))
}
