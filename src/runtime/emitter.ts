import { onUnmounted } from 'vue'

type Handler = (payload?: any) => void

/** Named events with one payload each. `on` answers with the function that ends just this listener. */
export function createEmitter() {
  const handlers = new Map<string, Set<Handler>>()
  return {
    on(event: string, handler: Handler) {
      if (!handlers.has(event)) handlers.set(event, new Set())
      handlers.get(event)!.add(handler)
      return () => void handlers.get(event)?.delete(handler)
    },
    off(event: string, handler: Handler) {
      handlers.get(event)?.delete(handler)
    },
    emit(event: string, payload?: unknown) {
      handlers.get(event)?.forEach(handler => handler(payload))
    },
  }
}

export type Emitter = ReturnType<typeof createEmitter>

/** Events of the app as a whole, between parts that don't know each other, such as "switchOrgSuccess". */
export const EventBus = createEmitter()

/** Listens to an app event for as long as the component lives. */
export function onAppEvent<T = unknown>(event: string, handler: (payload: T) => void) {
  onUnmounted(EventBus.on(event, handler))
}
