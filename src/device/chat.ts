import { mapValues, withTimeout } from 'es-toolkit'
import { EventBus } from '@/runtime/emitter'
import { onDemand } from '@/runtime/onDemand'

/** What others do, as the chat service names it. */
interface ChatEvents {
  /** All conversations. */
  CONVERSATION_LIST_UPDATED: Conversation[]
  /** New ones. */
  MESSAGE_RECEIVED: Message[]
  /** The user's own, which the other one has read. */
  MESSAGE_READ_BY_PEER: Message[]
}
declare module '@/runtime/emitter' {
  interface AppEvents extends ChatEvents {}
}

export type ConversationType = 'C2C' | 'GROUP' | '@TIM#SYSTEM'

/** "AcceptNotNotify": messages come without a notice. "Discard": no notifications at all. */
export type RemindType = '' | 'AcceptAndNotify' | 'AcceptNotNotify' | 'Discard'

export interface Conversation {
  conversationID: string
  type: ConversationType
  remark?: string
  userProfile?: { userID: string; nick?: string; avatar?: string }
  groupProfile?: { groupID: string; name?: string; avatar?: string; notification?: string }
  /** `lastTime` in seconds. */
  lastMessage?: { lastTime: number; messageForShow: string }
  unreadCount: number
  messageRemindType: RemindType
  isPinned: boolean
}

/** What a message carries, by its type. */
export interface Payloads {
  TIMTextElem: { text: string }
  TIMImageElem: { imageInfoArray: { url: string }[] }
  TIMVideoFileElem: { videoUrl: string; thumbUrl: string }
  TIMSoundElem: { url: string; second: number }
  TIMFaceElem: { data: string }
  TIMFileElem: { fileUrl: string; fileName: string; fileSize: number }
  TIMCustomElem: { data: string; description: string; extension: string }
  TIMGroupTipElem: { operationType: number; memberList?: { nick?: string; userID: string }[] }
  TIMGroupSystemNoticeElem: { userDefinedField?: string }
}
type MessageType = keyof Payloads

export interface MessageOf<Type extends MessageType> {
  ID: string
  conversationID: string
  conversationType: ConversationType
  type: Type
  payload: Payloads[Type]
  flow: 'in' | 'out'
  nick?: string
  avatar?: string
  isPeerRead: boolean
  /** In seconds. */
  clientTime: number
}
/** Any message: its type tells what it carries. */
export type Message = { [Type in MessageType]: MessageOf<Type> }[MessageType]

/** Recordings say how long they are. */
export type ChatFile = File & { duration?: number }

/** What the user sends. Files travel to the service with their message. */
export type Draft =
  | { type: 'TIMTextElem'; payload: Payloads['TIMTextElem'] }
  | { type: 'TIMCustomElem'; payload: Payloads['TIMCustomElem'] }
  | { type: 'TIMImageElem' | 'TIMVideoFileElem' | 'TIMSoundElem'; payload: { file: ChatFile } }

export interface ImAccount {
  userID: string
  userSig: string
}

/** What a user in the chat can ask of it. Each rejects while the user isn't. */
export interface ImOperations {
  getConversationList(): Promise<{ conversationList: Conversation[] }>
  getConversationProfile(conversationID: string): Promise<{ conversation: Conversation }>
  getMessageList(page: {
    conversationID: string
    /** Empty for the latest messages. */
    nextReqMessageID: string
    count: number
  }): Promise<{ messageList: Message[]; nextReqMessageID: string; isCompleted: boolean }>
  getMyProfile(): Promise<{ userID: string; avatar?: string }>
  /** What comes again with its key is the same message. */
  sendMessage(draft: Draft & { conversationID: string; key?: string }): Promise<{ message: Message }>
  setMessageRead(conversation: { conversationID: string }): Promise<unknown>
  pinConversation(pin: { conversationID: string; isPinned: boolean }): Promise<unknown>
  setMessageRemindType(
    setting: { messageRemindType: RemindType } & ({ userIDList: string[] } | { groupID: string }),
  ): Promise<unknown>
}

/** The chat service's client. What others do comes as app events. */
export interface ImClient extends ImOperations {
  /** Enters the chat, and comes back after a break. Each time it asks for the account anew. */
  login(account: () => Promise<ImAccount>): Promise<unknown>
  /** Never rejects, also when nobody is signed in. */
  logout(): Promise<unknown>
  destroy(): Promise<unknown>
}

export interface ImEvents {
  /** Signed in, with the conversations there. */
  ready(): void
  /** The same user has signed in on another phone. */
  kickedOut(): void
}

export type ChatEvent = keyof ChatEvents

export interface DriverEvents extends ImEvents {
  /** Passes on what others do. */
  tell(event: ChatEvent, data: any): void
}

/** What the client can do, and whether the user must be in the chat for it. */
const operations: Record<keyof ImClient, boolean> = {
  login: false,
  logout: false,
  destroy: false,
  getConversationList: true,
  getConversationProfile: true,
  getMessageList: true,
  getMyProfile: true,
  sendMessage: true,
  setMessageRead: true,
  pinConversation: true,
  setMessageRemindType: true,
}

type Passing = (name: keyof ImClient) => (...parameters: any[]) => Promise<any>

/** A client that passes everything on in the same way. */
export const passingClient = (pass: Passing) => mapValues(operations, (_, name) => pass(name)) as ImClient

let client: ImClient | undefined

/** Pages may open while the app still starts. Without a line they would wait for ever. */
const patience = 10_000

/** Without a place the app runs without chat. */
export const imClient = () => client

/**
 * Replaces the client of before: by one of the messaging service, if the app has an application there, else by
 * one of the company's own chat server. The client is there at once; its code is loaded when `mayLoad` resolves.
 */
export function createImClient(
  { applicationId, address }: { applicationId: string; address: string },
  events: ImEvents,
  mayLoad: Promise<unknown> = Promise.resolve(),
) {
  const formerLeft = Promise.allSettled([client?.destroy()])
  let enter = () => {}
  const entered = new Promise<void>(resolve => (enter = resolve))
  const told: DriverEvents = {
    ...events,
    ready() {
      enter()
      events.ready()
    },
    tell: EventBus.emit,
  }
  const load = () =>
    applicationId
      ? onDemand(() => import('./chatService')).then(({ serviceClient }) =>
          serviceClient(Number(applicationId), told),
        )
      : onDemand(() => import('./chatSocket')).then(({ socketClient }) => socketClient(address, told))
  const driver = applicationId || address ? mayLoad.then(() => formerLeft).then(load) : undefined
  client =
    driver &&
    passingClient(name => async (...all) => {
      if (operations[name]) await withTimeout(() => entered, patience)
      return (await driver)[name](...(all as [any]))
    })
}
