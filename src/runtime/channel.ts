type Handler = (payload?: any) => void

/** Events between a page and the one that opened it. An event without a listener is kept for the first one. */
export function createChannel() {
  const handlers = new Map<string, Handler[]>()
  const waiting = new Map<string, unknown[]>()
  return {
    on(event: string, handler: Handler) {
      handlers.set(event, [...(handlers.get(event) ?? []), handler])
      waiting.get(event)?.forEach(payload => handler(payload))
      waiting.delete(event)
    },
    emit(event: string, payload?: unknown) {
      const listening = handlers.get(event)
      if (listening) listening.forEach(handler => handler(payload))
      else waiting.set(event, [...(waiting.get(event) ?? []), payload])
    },
  }
}

export type Channel = ReturnType<typeof createChannel>
