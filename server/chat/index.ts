import type { WebSocket } from 'ws'
import type { ChatFile, Draft, ImOperations } from '@/device/chat'
import type { SocketEvent } from '@/device/chatSocket'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { perDataSet } from '@server/core/dataSet'
import { saveUpload } from '@server/core/files'
import { nameOf } from '@server/core/people'
import { push } from '@server/core/push'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { memberOfSession } from '@server/core/session'
import { socketRoute } from '@server/core/sockets'
import { sessionOfTicket, isMuted } from './account'
import type { Content, Line, Thread } from './kinds'
import {
  changeView,
  conversationFor,
  conversationsOf,
  lines,
  linesOf,
  messageFor,
  previewOf,
  profileOf,
  threadOf,
} from './threads'

interface Chatter {
  sessionId: number
  /** There are several if the user has copied the browser's tab. */
  sockets: Set<WebSocket>
}

/** The members whose chat is open, each with one session. */
const chatters = perDataSet('chatters', () => new Map<number, Chatter>())

function tell(memberId: number, event: SocketEvent, data?: unknown) {
  const { sessionId, sockets = [] } = chatters().get(memberId) ?? {}
  for (const socket of sockets) {
    if (memberOfSession(sessionId)) socket.send(JSON.stringify({ event, data }))
    else socket.close()
  }
}

function tellConversations(memberId: number) {
  if (chatters().get(memberId)?.sockets.size)
    tell(memberId, 'CONVERSATION_LIST_UPDATED', conversationsOf(memberId))
}

/** The member whose connection it is. A message can't name another sender. */
interface Caller {
  memberId: number
}

type Operations = {
  [Name in keyof ImOperations]: (
    parameters: Parameters<ImOperations[Name]>[0],
    caller: Caller,
  ) => Awaited<ReturnType<ImOperations[Name]>> | ReturnType<ImOperations[Name]>
}

async function contentOf({ type, payload }: Draft): Promise<Content> {
  if (type === 'TIMTextElem') return { type, payload: { text: String(payload.text) } }
  if (type === 'TIMCustomElem') {
    const [data, description, extension] = [payload.data, payload.description, payload.extension].map(String)
    return { type, payload: { data, description, extension } }
  }
  const url = (await saveUpload(payload.file)).address
  if (type === 'TIMImageElem') return { type, payload: { imageInfoArray: [{ url }] } }
  // Without a preview picture, the chat shows the video's first frame.
  if (type === 'TIMVideoFileElem') return { type, payload: { videoUrl: url, thumbUrl: '' } }
  if (type === 'TIMSoundElem') return { type, payload: { url, second: payload.file.duration ?? 0 } }
  throw new Refusal('不支持该消息类型')
}

/**
 * Sends a line to a member, and a push message to his phone. If he has silenced the thread, he gets it when he opens
 * that. If he only wants no push messages, he gets it in the open app.
 */
function deliver(thread: Stored<Thread>, line: Stored<Line>, from: number, to: number) {
  const { messageRemindType, conversationID } = conversationFor(to, thread)
  if (messageRemindType === 'Discard') return
  tell(to, 'MESSAGE_RECEIVED', [messageFor(to, thread, line)])
  // A group's push messages are switched off by its reminder type, a single member's by `mutedPeers`.
  const isGroup = thread.type === 'GROUP'
  if (isGroup ? messageRemindType === 'AcceptNotNotify' : isMuted(to, from)) return
  const [sender, words] = [nameOf(from), previewOf(line.content)]
  const path = `/pages/TUI-Chat/chat?conversationID=${conversationID}` as const
  const [title, text] = isGroup ? [thread.name || sender, `${sender}：${words}`] : [sender, words]
  push(to, title, text, path, { pageShowsIt: true })
}

const operations: Operations = {
  getConversationList: (_, { memberId }) => ({ conversationList: conversationsOf(memberId) }),
  getConversationProfile: (id, { memberId }) => ({
    conversation: conversationFor(memberId, threadOf(memberId, id)),
  }),
  getMyProfile: (_, { memberId }) => profileOf(memberId),

  getMessageList({ conversationID, nextReqMessageID, count }, { memberId }) {
    const thread = threadOf(memberId, conversationID)
    const older = linesOf(thread).filter(({ id }) => !nextReqMessageID || id < Number(nextReqMessageID))
    const page = older.slice(-Math.max(1, Number(count) || 15))
    return {
      messageList: page.map(line => messageFor(memberId, thread, line)),
      nextReqMessageID: String(page[0]?.id ?? ''),
      isCompleted: page.length === older.length,
    }
  },

  async sendMessage(draft, { memberId }) {
    const thread = threadOf(memberId, draft.conversationID)
    refuseUnless(thread.type !== '@TIM#SYSTEM', '不能回复系统通知')
    const content = await contentOf(draft)
    const key = draft.key && String(draft.key)
    const known = key && linesOf(thread).find(one => one.from === memberId && one.key === key)
    if (known) return { message: messageFor(memberId, thread, known) }
    const line = lines.insert({ threadId: thread.id, from: memberId, content, sentAt: now(), key })
    for (const id of thread.memberIds) {
      tellConversations(id)
      if (id !== memberId) deliver(thread, line, memberId, id)
    }
    return { message: messageFor(memberId, thread, line) }
  },

  setMessageRead({ conversationID }, { memberId }) {
    const thread = threadOf(memberId, conversationID)
    const { unreadCount } = conversationFor(memberId, thread)
    if (!unreadCount) return
    const all = linesOf(thread)
    changeView(thread, memberId, { readTo: all.at(-1)!.id })
    tellConversations(memberId)
    if (thread.type !== 'C2C') return
    const [peer] = thread.memberIds.filter(id => id !== memberId)
    const read = all.filter(({ from }) => from === peer).slice(-unreadCount)
    tell(
      peer,
      'MESSAGE_READ_BY_PEER',
      read.map(line => messageFor(peer, thread, line)),
    )
  },

  pinConversation({ conversationID, isPinned }, { memberId }) {
    changeView(threadOf(memberId, conversationID), memberId, { isPinned: Boolean(isPinned) })
    tellConversations(memberId)
  },

  setMessageRemindType({ messageRemindType, ...whose }, { memberId }) {
    const ids = 'groupID' in whose ? [`GROUP${whose.groupID}`] : whose.userIDList.map(id => `C2C${id}`)
    for (const id of ids) changeView(threadOf(memberId, id), memberId, { messageRemindType })
    tellConversations(memberId)
  },
}

type Operation = (parameters: unknown, caller: Caller) => unknown

interface Call {
  id: number
  name: keyof ImOperations
  parameters?: { payload?: { file?: ChatFile } }
}

/** Runs a call and sends its result, or why it has failed. `file` is what came before the call. */
async function answer(
  socket: WebSocket,
  { id, name, parameters }: Call,
  file: Uint8Array<ArrayBuffer>,
  caller: Caller,
) {
  const payload = parameters?.payload
  if (payload?.file) {
    const { name: fileName, type, duration } = payload.file
    payload.file = Object.assign(new File([file], fileName, { type }), { duration })
  }
  try {
    refuseUnless(Object.hasOwn(operations, name), '不支持该操作')
    socket.send(JSON.stringify({ id, data: await (operations[name] as Operation)(parameters, caller) }))
  } catch (error) {
    const refused = error instanceof Refusal
    if (!refused) console.error(error)
    socket.send(JSON.stringify({ id, error: (error as Error).message, refused }))
  }
}

/** Opens the chat for a sign-in, and ends it on the phone of an earlier one. */
function startSession(memberId: number, sessionId: number): Chatter {
  tell(memberId, 'KICKED_OUT')
  chatters()
    .get(memberId)
    ?.sockets.forEach(socket => socket.close())
  const chatter = { sessionId, sockets: new Set<WebSocket>() }
  chatters().set(memberId, chatter)
  return chatter
}

function addSocket(memberId: number, sessionId: number, socket: WebSocket) {
  const present = chatters().get(memberId)
  // Only the latest sign-in may chat. An older phone may just have found its network again.
  if (present && present.sessionId > sessionId && memberOfSession(present.sessionId)) {
    socket.send(JSON.stringify({ event: 'KICKED_OUT' satisfies SocketEvent }))
    return socket.close()
  }
  const { sockets } = present?.sessionId === sessionId ? present : startSession(memberId, sessionId)
  sockets.add(socket)
  socket.on('close', () => sockets.delete(socket))
  tell(memberId, 'SDK_READY')
  tellConversations(memberId)
}

const longestCall = 16 * 1024
const largestFile = 51 * 1024 * 1024

/**
 * A socket first sends a ticket, and then calls as JSON. A file comes before its call. The connection ends with the
 * session.
 */
socketRoute('chat', largestFile, socket => {
  let sessionId: number | undefined
  let file = new Uint8Array()
  socket.on('message', async (data: Buffer, isBinary) => {
    const isFirst = !sessionId
    // An uncaught error here would end the process.
    try {
      sessionId ??= sessionOfTicket(String(data))
      const memberId = memberOfSession(sessionId)?.id
      if (!memberId || (!isBinary && data.length > longestCall)) socket.close()
      else if (isFirst) addSocket(memberId, sessionId!, socket)
      else if (isBinary) file = new Uint8Array(data)
      else await answer(socket, JSON.parse(String(data)), file, { memberId })
    } catch (error) {
      console.error(error)
      socket.close()
    }
  })
})
