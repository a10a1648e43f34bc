import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'

type Handler = (socket: WebSocket) => void

const handlers = new Map<string, Handler>()

/** Answers those who open a socket at a path of this back-end. */
export const socketRoute = (path: string, handler: Handler) => void handlers.set(`/${path}`, handler)

const server = new WebSocketServer({ noServer: true })

export function acceptSocket(request: IncomingMessage, stream: Duplex, head: Buffer) {
  const handler = handlers.get(new URL(request.url!, 'http://localhost').pathname)
  if (handler) server.handleUpgrade(request, stream, head, handler)
  else stream.destroy()
}
