import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { dataSetOfSocket } from './control'
import { inDataSet } from './dataSet'
import { withRoot } from './params'
import { rootAt } from './serve'

type Handler = (socket: WebSocket) => void

const routes = new Map<string, { handler: Handler; server: WebSocketServer }>()

/** Serves sockets at a path of this back-end, and closes those that send messages of more than `maxPayload` bytes. */
export function socketRoute(path: string, maxPayload: number, handler: Handler) {
  routes.set(`/${path}`, { handler, server: new WebSocketServer({ noServer: true, maxPayload }) })
}

/** Hands a new connection to the handler of its path. */
export function acceptSocket(request: IncomingMessage, stream: Duplex, head: Buffer) {
  const route = routes.get(request.url!.split('?')[0])
  if (!route) return stream.destroy()
  const dataSet = dataSetOfSocket(request.headers.cookie)
  route.server.handleUpgrade(request, stream, head, socket => {
    // A malformed message is an error, which would end the process if nobody listened.
    socket.on('error', () => socket.terminate())
    // A story's socket works with the data of the story.
    if (dataSet) {
      const emit = socket.emit.bind(socket)
      socket.emit = (event, ...values) => inDataSet(dataSet, () => emit(event, ...values))
    }
    const root = rootAt(`http://${request.headers.host}`)
    const send = socket.send.bind(socket)
    socket.send = (text: string) => send(withRoot(text, root))
    route.handler(socket)
  })
}
