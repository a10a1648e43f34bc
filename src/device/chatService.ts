// Only the core and the groups. The whole client also has friends, calls and search.
import TencentCloudChat, { type ChatSDK } from '@tencentcloud/chat/index.es.js'
import GroupModule from '@tencentcloud/chat/modules/group-module.js'
import TIMUploadPlugin from 'tim-upload-plugin'
import { growingPause } from './growingPause'
import { newId } from './ids'
import {
  clientOf,
  type ChatEvent,
  type Draft,
  type DriverEvents,
  type ImAccount,
  type ImClient,
} from './chat'

const { EVENT, TYPES } = TencentCloudChat

const creators = {
  TIMTextElem: 'createTextMessage',
  TIMCustomElem: 'createCustomMessage',
  TIMImageElem: 'createImageMessage',
  TIMVideoFileElem: 'createVideoMessage',
  TIMSoundElem: 'createAudioMessage',
} satisfies Record<Draft['type'], keyof ChatSDK>

const events = {
  CONVERSATION_LIST_UPDATED: EVENT.CONVERSATION_LIST_UPDATED,
  MESSAGE_RECEIVED: EVENT.MESSAGE_RECEIVED,
  MESSAGE_READ_BY_PEER: EVENT.MESSAGE_READ_BY_PEER,
} satisfies Record<ChatEvent, string>

/** Connects the chat to the messaging service. */
export function serviceClient(SDKAppID: number, { ready, kickedOut, tell }: DriverEvents): ImClient {
  const options = { SDKAppID, modules: { 'group-module': GroupModule } }
  const chat = TencentCloudChat.create(options)
  chat.registerPlugin({ 'tim-upload-plugin': TIMUploadPlugin })
  chat.setLogLevel(0)

  /**
   * Failed messages by their keys. The service may have stored one without an answer, so it is sent again as the same
   * message.
   */
  const unsent = new Map<string, ReturnType<ChatSDK['createTextMessage']>>()
  /** Gets the user's account. Undefined while nobody is signed in. */
  let account: (() => Promise<ImAccount>) | undefined
  const pause = growingPause(15_000)

  /** Repeats the sign-in until it succeeds. After that, the client connects again by itself. */
  async function signIn(asked = account): Promise<unknown> {
    try {
      const known = account === asked && (await asked?.())
      return known && account === asked && (await chat.login(known))
    } catch {
      await pause()
      return signIn(asked)
    }
  }
  chat.on(EVENT.SDK_READY, ready)
  chat.on(EVENT.KICKED_OUT, ({ data }: { data: { type: string } }) =>
    data.type === TYPES.KICKED_OUT_USERSIG_EXPIRED ? signIn() : kickedOut(),
  )
  for (const event of Object.keys(events) as ChatEvent[])
    chat.on(events[event], ({ data }: { data: unknown }) => tell(event, data))

  return {
    ...clientOf(name => async parameters => (await (chat as any)[name](parameters))?.data),
    login(asked) {
      account = asked
      return signIn()
    },
    async logout() {
      account = undefined
      tell('CONVERSATION_LIST_UPDATED', []) // the next user has other conversations
      await chat.logout().catch(() => {}) // nobody was signed in
    },
    async sendMessage({ conversationID, type, payload, key = newId() }) {
      const [, conversationType, to] = /^(C2C|GROUP)(.*)$/.exec(conversationID)!
      const failed = unsent.get(key)
      const message = failed ?? chat[creators[type]]({ to, conversationType, payload } as any)
      unsent.set(key, message)
      const { data } = await (failed ? chat.resendMessage(message) : chat.sendMessage(message))
      unsent.delete(key)
      return data
    },
    setMessageRemindType: setting =>
      chat.setMessageRemindType({
        ...setting,
        messageRemindType: (setting.messageRemindType || TYPES.MSG_REMIND_ACPT_AND_NOTE) as any,
      }),
  }
}
