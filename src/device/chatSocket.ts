import {
  clientOf,
  type ChatEvent,
  type ChatFile,
  type DriverEvents,
  type ImAccount,
  type ImClient,
} from './chat'
import { growingPause } from './growingPause'

/** How long an answer may take, in milliseconds. After that the connection counts as dead. */
const patience = 30_000
const patienceWithFile = 180_000

interface Answer {
  data?: unknown
  error?: string
  /** The server has understood the call and refused it. */
  refused?: boolean
}
export type SocketEvent = ChatEvent | 'SDK_READY' | 'KICKED_OUT'
/** A message from the server: the answer to a call, or an event. */
type News = (Answer & { id: number }) | { event: SocketEvent; data?: unknown }

/**
 * Connects the chat to the company's own server by a socket. The first message is the user's ticket, the others are calls in
 * JSON. A file is sent before its call.
 */
export function socketClient(address: string, { ready, kickedOut, tell }: DriverEvents): ImClient {
  /** Gets the user's account. Undefined while nobody is signed in. */
  let account: (() => Promise<ImAccount>) | undefined
  let socket: WebSocket | undefined
  /** Makes `connect` return. */
  let endWait = () => {}
  let lastId = 0
  /** The number of bytes of files that were passed to sockets. */
  let sentBytes = 0
  const calls = new Map<number, (answer: Answer) => void>()
  const pause = growingPause(5000)

  /** Keeps the chat connected, also after a break. */
  async function stayConnected(asked: () => Promise<ImAccount>) {
    if (account !== asked) return
    try {
      const { userSig } = await asked()
      if (account === asked) await connect(userSig)
    } catch {
      // mostly there is no network
    }
    await pause()
    void stayConnected(asked)
  }

  /** Resolves when the connection has ended. */
  async function connect(ticket: string) {
    const connection = new WebSocket(new URL(address, location.href).href.replace(/^http/, 'ws'))
    socket = connection
    connection.addEventListener('open', () => connection.send(ticket))
    const silence = setTimeout(() => socket === connection && disconnect(), patience) // a browser would wait for minutes
    connection.addEventListener('message', ({ data }) => {
      clearTimeout(silence)
      if (socket === connection) handleNews(JSON.parse(data))
    })
    await new Promise<void>(resolve => {
      endWait = resolve // a dead connection closes only minutes later
      connection.addEventListener('close', () => resolve())
    })
    if (socket === connection) disconnect()
  }

  function disconnect() {
    socket?.close()
    socket = undefined
    endWait()
    calls.forEach(settle => settle({ error: 'left the chat' }))
    calls.clear()
  }

  async function leave() {
    account = undefined
    disconnect()
    tell('CONVERSATION_LIST_UPDATED', []) // the next user has other conversations
  }

  function handleNews(news: News) {
    if ('id' in news) {
      calls.get(news.id)?.(news)
      calls.delete(news.id)
    } else if (news.event === 'SDK_READY') ready()
    else if (news.event === 'KICKED_OUT') {
      void leave()
      kickedOut()
    } else tell(news.event, news.data)
  }

  async function call(name: string, parameters?: { payload?: { file?: ChatFile } }) {
    const file = parameters?.payload?.file
    const content = await file?.arrayBuffer()
    if (socket?.readyState !== WebSocket.OPEN) throw new Error('not in the chat')
    const id = ++lastId
    const description = file && { name: file.name, type: file.type, duration: file.duration }
    const describe = (key: string, value: unknown) => (key === 'file' ? description : value)
    const connection = socket
    if (content) {
      connection.send(content)
      sentBytes += content.byteLength
    }
    const wait = connection.bufferedAmount ? patienceWithFile : patience // for this call's file, or one before it
    const carriedBytes = () => sentBytes - connection.bufferedAmount
    const carriedBefore = carriedBytes()
    connection.send(JSON.stringify({ id, name, parameters }, describe))
    return new Promise((resolve, reject) => {
      let silence: ReturnType<typeof setTimeout>
      /** While the connection still takes parts of files, it isn't dead. */
      function listen(before: number) {
        silence = setTimeout(() => (carriedBytes() > before ? listen(carriedBytes()) : disconnect()), wait)
      }
      listen(carriedBefore)
      calls.set(id, ({ data, error, refused }) => {
        clearTimeout(silence)
        if (error === undefined) resolve(data)
        else reject(Object.assign(new Error(error), { refused }))
      })
    })
  }

  return {
    ...clientOf(name => parameters => call(name, parameters)),
    async login(asked) {
      disconnect()
      account = asked
      void stayConnected(asked)
    },
    logout: leave,
    destroy: leave,
  }
}
