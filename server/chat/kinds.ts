import type { ConversationType, Message, RemindType } from '@/device/chat'

/** A conversation of two members, of a group, or of the system with one member. */
export interface Thread {
  type: ConversationType
  memberIds: number[]
  /** The group's name. */
  name?: string
  notification?: string
}

export type Content = Pick<Message, 'type' | 'payload'>

export interface Line {
  threadId: number
  /** The sender. Undefined for the system. */
  from?: number
  content: Content
  sentAt: number
  /** The sender's key, by which a repeated message is recognised. */
  key?: string
}

/** How one member sees a thread. */
export interface View {
  threadId: number
  memberId: number
  /** The last line that the member has read. */
  readTo: number
  isPinned: boolean
  messageRemindType: RemindType
}
