import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { dataSetOfSocket } from './control'
import { inDataSet } from './dataSet'
import { readdressed } from './params'
import { addressesAt } from './serve'

type Handler = (socket: WebSocket) => void

const routes = new Map<string, { handler: Handler; server: WebSocketServer }>()

/**
 * Serves sockets at a path of this back-end, and closes those that send messages of more than `maxPayload` bytes, or
 * none within ten seconds.
 */
export function socketRoute(path: string, maxPayload: number, handler: Handler) {
  routes.set(`/${path}`, { handler, server: new WebSocketServer({ noServer: true, maxPayload }) })
}

const longestSilence = 10_000

export function acceptSocket(request: IncomingMessage, stream: Duplex, head: Buffer) {
  const route = routes.get(request.url!.split('?')[0])
  if (!route || !URL.canParse(`http://${request.headers.host}`)) return stream.destroy()
  const dataSet = dataSetOfSocket(request.headers.cookie)
  route.server.handleUpgrade(request, stream, head, socket => {
    // A malformed frame is an error, and an error that nobody listens to ends the process.
    socket.on('error', () => socket.terminate())
    const silence = setTimeout(() => socket.terminate(), longestSilence)
    for (const end of ['message', 'close']) socket.once(end, () => clearTimeout(silence))
    if (dataSet) {
      const emit = socket.emit.bind(socket)
      socket.emit = (event, ...values) => inDataSet(dataSet, () => emit(event, ...values))
    }
    const root = addressesAt(new URL(`http://${request.headers.host}`))('')
    const send = socket.send.bind(socket)
    socket.send = (text: string) => send(readdressed(text, root))
    route.handler(socket)
  })
}
