import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { dataSetOfSocket } from './control'
import { inDataSet } from './dataSet'

/** `address` is how the app reaches a path of this back-end. */
type Handler = (socket: WebSocket, address: (path: string) => string) => void

const handlers = new Map<string, Handler>()

/** Answers those who open a socket at a path of this back-end. */
export const socketRoute = (path: string, handler: Handler) => void handlers.set(`/${path}`, handler)

const server = new WebSocketServer({ noServer: true })

const addressOf = ({ headers }: IncomingMessage) => {
  const { origin } = new URL(`http://${headers.host}`)
  return (path: string) => `${origin}/shopApiPrefix/${path}`
}

export function acceptSocket(request: IncomingMessage, stream: Duplex, head: Buffer) {
  const handler = handlers.get(request.url!.split('?')[0])
  if (!handler || !URL.canParse(`http://${request.headers.host}`)) return stream.destroy()
  const dataSet = dataSetOfSocket(request.headers.cookie)
  server.handleUpgrade(request, stream, head, socket => {
    // A malformed frame is an error, and an error that nobody listens to ends the process.
    socket.on('error', () => socket.terminate())
    if (dataSet) {
      const emit = socket.emit.bind(socket)
      socket.emit = (event, ...values) => inDataSet(dataSet, () => emit(event, ...values))
    }
    handler(socket, addressOf(request))
  })
}
