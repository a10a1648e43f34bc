import {
  passingClient,
  type ChatEvent,
  type ChatFile,
  type DriverEvents,
  type ImAccount,
  type ImClient,
} from './chat'
import { growingPause } from './growingPause'

/** How long an answer may take. After that the line is dead, whatever the phone believes. */
const patience = 30_000
const patienceWithFile = 180_000

interface Answer {
  data?: unknown
  error?: string
  /** The server has understood the call, and says no. */
  refused?: boolean
}
export type SocketEvent = ChatEvent | 'SDK_READY' | 'KICKED_OUT'
/** What the server says: the answer to a call, or an event. */
type News = (Answer & { id: number }) | { event: SocketEvent; data?: unknown }

/**
 * Chats through a socket. The server first hears the user's ticket, and then calls as JSON. A file goes ahead of
 * the call that it belongs to.
 */
export function socketClient(address: string, { ready, kickedOut, tell }: DriverEvents): ImClient {
  /** How whoever is in the chat gets a ticket. */
  let account: (() => Promise<ImAccount>) | undefined
  let socket: WebSocket | undefined
  let hangUp = () => {}
  let lastId = 0
  /** So many bytes of files have gone to the sockets. */
  let given = 0
  const calls = new Map<number, (answer: Answer) => void>()
  const pause = growingPause(5000)

  /** Comes back after each break. */
  async function stay(asked: () => Promise<ImAccount>) {
    if (account !== asked) return
    try {
      const { userSig } = await asked()
      if (account === asked) await connect(userSig)
    } catch {
      // No network, perhaps.
    }
    await pause()
    void stay(asked)
  }

  /** Settles when the connection is over. */
  async function connect(ticket: string) {
    const connection = new WebSocket(new URL(address, location.href).href.replace(/^http/, 'ws'))
    socket = connection
    connection.addEventListener('open', () => connection.send(ticket))
    const silence = setTimeout(() => socket === connection && disconnect(), patience) // a browser waits for minutes
    connection.addEventListener('message', ({ data }) => {
      clearTimeout(silence)
      if (socket === connection) hear(JSON.parse(data))
    })
    await new Promise<void>(resolve => {
      hangUp = resolve // a dead line closes minutes later
      connection.addEventListener('close', () => resolve())
    })
    if (socket === connection) disconnect()
  }

  function disconnect() {
    socket?.close()
    socket = undefined
    hangUp()
    calls.forEach(settle => settle({ error: 'left the chat' }))
    calls.clear()
  }

  async function leave() {
    account = undefined
    disconnect()
    tell('CONVERSATION_LIST_UPDATED', []) // the next user has others
  }

  function hear(news: News) {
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
      given += content.byteLength
    }
    const wait = connection.bufferedAmount ? patienceWithFile : patience // for its own file, or another
    const carried = () => given - connection.bufferedAmount
    const carriedBefore = carried()
    connection.send(JSON.stringify({ id, name, parameters }, describe))
    return new Promise((resolve, reject) => {
      let silence: ReturnType<typeof setTimeout>
      /** A line that takes more of the files is alive, however long it needs. */
      function listen(before: number) {
        silence = setTimeout(() => (carried() > before ? listen(carried()) : disconnect()), wait)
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
    ...passingClient(name => parameters => call(name, parameters)),
    async login(asked) {
      disconnect()
      account = asked
      void stay(asked)
    },
    logout: leave,
    destroy: leave,
  }
}
