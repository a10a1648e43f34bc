import { onUnmounted } from 'vue'

/**
 * The payload of each app event, by its name. Whoever raises an event declares it, in its own file:
 *
 *     declare module '@/runtime/emitter' {
 *       interface AppEvents { switchOrgSuccess: void }
 *     }
 */
export interface AppEvents {}
type AppEvent = keyof AppEvents

/** The events that carry just this. */
export type EventWith<Payload> = {
  [Event in AppEvent]: AppEvents[Event] extends Payload ? Event : never
}[AppEvent]

type Handler<Event extends AppEvent> = (payload: AppEvents[Event]) => unknown
const handlers = new Map<AppEvent, Set<Handler<any>>>()

/** Events of the app as a whole, between parts that don't know each other. */
export const EventBus = {
  /** Answers with the function that ends just this listener. */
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

/** Listens to an app event for as long as the component lives. */
export function onAppEvent<Event extends AppEvent>(event: Event, handler: Handler<Event>) {
  onUnmounted(EventBus.on(event, handler))
}
