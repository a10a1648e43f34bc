/*
 * Stores chat threads, their lines and each member's view of them, and turns these records into
 * the conversations and messages that one member is shown. A thread is stored once for all its
 * members. What differs between them, such as its id, the peer and the unread count, is worked out
 * on reading from the thread and the member's view.
 */
import type { Conversation, Message } from '@/device/chat'
import { collection, type Stored } from '@server/core/database'
import { members, users } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { demoLines, demoThreads, demoViews } from './demo'
import type { Thread, Content, Line, View } from './kinds'

export const threads = collection<Thread>('chatThreads', demoThreads)
export const lines = collection<Line>('chatLines', demoLines)
const views = collection<View>('chatViews', demoViews)

export const linesOf = ({ id }: Stored<Thread>) => lines.where('threadId', id)

/**
 * Each member of a thread needs a view. Without one, `conversationFor` and `changeView` would fail
 * on reading a field of undefined.
 */
const viewOf = ({ id }: Stored<Thread>, memberId: number) =>
  views.where('threadId', id).find(one => one.memberId === memberId)!

export function changeView(thread: Stored<Thread>, memberId: number, changes: Partial<View>) {
  views.update(viewOf(thread, memberId).id, changes)
}

const peerOf = ({ memberIds }: Thread, memberId: number) => memberIds.find(id => id !== memberId)!

/**
 * The id depends on who asks: between members 3 and 7, 3 knows the thread as `C2C7` and 7 knows it
 * as `C2C3`.
 */
function conversationID(thread: Stored<Thread>, memberId: number) {
  if (thread.type === 'C2C') return `C2C${peerOf(thread, memberId)}`
  return thread.type === 'GROUP' ? `GROUP${thread.id}` : thread.type
}

const threadsOf = (memberId: number) => threads.all(({ memberIds }) => memberIds.includes(memberId))

/**
 * Searches only the member's own threads, so somebody else's group is refused just like an id that
 * doesn't exist.
 */
export function threadOf(memberId: number, id: string) {
  const thread = threadsOf(memberId).find(one => conversationID(one, memberId) === id)
  refuseUnless(thread, '会话不存在')
  return thread
}

export function profileOf(memberId: number) {
  const { name, userId } = members.get(memberId)!
  return { userID: String(memberId), nick: name, avatar: users.get(userId)!.avatar }
}

const previews: Partial<Record<Message['type'], string>> = {
  TIMImageElem: '[图片]',
  TIMVideoFileElem: '[视频]',
  TIMSoundElem: '[语音]',
  TIMFileElem: '[文件]',
  TIMFaceElem: '[表情]',
  TIMCustomElem: '[自定义消息]',
  TIMGroupTipElem: '[群提示消息]',
}

export function previewOf({ type, payload }: Content) {
  if ('text' in payload) return payload.text
  // An empty description falls through to the next choice, and at last to the label of the type.
  if ('description' in payload && payload.description) return payload.description
  return ('userDefinedField' in payload && payload.userDefinedField) || (previews[type] ?? '')
}

export function messageFor(memberId: number, thread: Stored<Thread>, line: Stored<Line>) {
  const { id, from, content, sentAt } = line
  return {
    ...content,
    ...(from && profileOf(from)),
    ID: String(id),
    conversationID: conversationID(thread, memberId),
    conversationType: thread.type,
    flow: from === memberId ? 'out' : 'in',
    isPeerRead: thread.type === 'C2C' && viewOf(thread, peerOf(thread, from!)).readTo >= id,
    clientTime: Math.floor(sentAt / 1000),
  } as Message
}

export function conversationFor(memberId: number, thread: Stored<Thread>): Conversation {
  const { isPinned, messageRemindType, readTo } = viewOf(thread, memberId)
  const all = linesOf(thread)
  const last = all.at(-1)
  const { type, name, notification } = thread
  return {
    conversationID: conversationID(thread, memberId),
    type,
    ...(type === 'C2C' && { userProfile: profileOf(peerOf(thread, memberId)) }),
    ...(type === 'GROUP' && { groupProfile: { groupID: String(thread.id), name, notification } }),
    ...(last && {
      lastMessage: { lastTime: Math.floor(last.sentAt / 1000), messageForShow: previewOf(last.content) },
    }),
    unreadCount: all.filter(({ id, from }) => id > readTo && from !== memberId).length,
    messageRemindType,
    isPinned,
  }
}

/** A member's conversations, the pinned ones first, then those with the latest lines. */
export const conversationsOf = (memberId: number) =>
  threadsOf(memberId)
    .map(thread => conversationFor(memberId, thread))
    .toSorted(
      (a, b) =>
        Number(b.isPinned) - Number(a.isPinned) ||
        (b.lastMessage?.lastTime ?? 0) - (a.lastMessage?.lastTime ?? 0),
    )
