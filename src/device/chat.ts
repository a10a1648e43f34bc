import { mapValues, withTimeout } from 'es-toolkit'
import { EventBus } from '@/runtime/emitter'
import { onDemand } from '@/runtime/onDemand'

/** Events caused by other users, with the chat service's names. */
interface ChatEvents {
  /** All conversations. */
  CONVERSATION_LIST_UPDATED: Conversation[]
  MESSAGE_RECEIVED: Message[]
  /** The user's own messages that the other person has read. */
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
  /** `lastTime` is in seconds. */
  lastMessage?: { lastTime: number; messageForShow: string }
  unreadCount: number
  messageRemindType: RemindType
  isPinned: boolean
}

/** The content of a message, by its type. */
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
/** Any message. Its `type` determines the `payload`. */
export type Message = { [Type in MessageType]: MessageOf<Type> }[MessageType]

/** A file, with its duration if it is a recording. */
export type ChatFile = File & { duration?: number }

/** A message to send, with its file. */
export type Draft =
  | { type: 'TIMTextElem'; payload: Payloads['TIMTextElem'] }
  | { type: 'TIMCustomElem'; payload: Payloads['TIMCustomElem'] }
  | { type: 'TIMImageElem' | 'TIMVideoFileElem' | 'TIMSoundElem'; payload: { file: ChatFile } }

export interface ImAccount {
  userID: string
  userSig: string
}

/** The operations of a user who is signed in to the chat. Otherwise they reject. */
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
  /** A message sent again with the same key arrives once. */
  sendMessage(draft: Draft & { conversationID: string; key?: string }): Promise<{ message: Message }>
  setMessageRead(conversation: { conversationID: string }): Promise<unknown>
  pinConversation(pin: { conversationID: string; isPinned: boolean }): Promise<unknown>
  setMessageRemindType(
    setting: { messageRemindType: RemindType } & ({ userIDList: string[] } | { groupID: string }),
  ): Promise<unknown>
}

/** The chat service's client. Events of other users are app events. */
export interface ImClient extends ImOperations {
  /** Signs in, and again after each break. It calls `account` each time. */
  login(account: () => Promise<ImAccount>): Promise<unknown>
  /** Never rejects. */
  logout(): Promise<unknown>
  destroy(): Promise<unknown>
}

export interface ImEvents {
  /** Signed in, and the conversations are loaded. */
  ready(): void
  /** The user has signed in on another phone. */
  kickedOut(): void
}

export type ChatEvent = keyof ChatEvents

/** What a client reports to the app. */
export interface DriverEvents extends ImEvents {
  /** Passes on an event of other users. */
  tell(event: ChatEvent, data: any): void
}

/** All operations, each with whether it waits until the user is signed in. */
const waitsForSignIn: Record<keyof ImClient, boolean> = {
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

type Operation = (...parameters: any[]) => Promise<any>

/** Makes a client. `operationOf` returns the operation with a name. */
export const clientOf = (operationOf: (name: keyof ImClient) => Operation) =>
  mapValues(waitsForSignIn, (_, name) => operationOf(name)) as ImClient

let client: ImClient | undefined

/** How long an operation waits for the sign-in, in milliseconds. */
const patience = 10_000

/** Undefined if the app has no chat server. */
export const imClient = () => client

/**
 * Replaces the chat client: by one for the messaging service, if the app has an application there, or else for the company's
 * own chat server. Its code loads after `mayLoad`, such as the first page.
 */
export function createImClient(
  { applicationId, address }: { applicationId: string; address: string },
  events: ImEvents,
  mayLoad: Promise<unknown> = Promise.resolve(),
) {
  const formerEnded = Promise.allSettled([client?.destroy()])
  let tellSignedIn = () => {}
  const signedIn = new Promise<void>(resolve => (tellSignedIn = resolve))
  const driverEvents: DriverEvents = {
    ...events,
    ready() {
      tellSignedIn()
      events.ready()
    },
    tell: EventBus.emit,
  }
  const load = () =>
    applicationId
      ? onDemand(() => import('./chatService')).then(({ serviceClient }) =>
          // oxlint-disable-next-line ids/exact -- the chat platform has short ones
          serviceClient(Number(applicationId), driverEvents),
        )
      : onDemand(() => import('./chatSocket')).then(({ socketClient }) => socketClient(address, driverEvents))
  const driver = applicationId || address ? mayLoad.then(() => formerEnded).then(load) : undefined
  client =
    driver &&
    clientOf(name => async (...parameters) => {
      if (waitsForSignIn[name]) await withTimeout(() => signedIn, patience)
      return (await driver)[name](...(parameters as [any]))
    })
}
