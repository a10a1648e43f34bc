import { Browser } from '@capacitor/browser'
import { LocalNotifications } from '@capacitor/local-notifications'
import { PushNotifications } from '@capacitor/push-notifications'
import { topPage } from '@/runtime/stack'
import { growingPause } from './growingPause'
import { lastingId } from './ids'
import { onPhone, platform } from './platform'

export interface PushMessage {
  title?: string
  content?: string
  /** What the server wants the app to do, as the server wrote it. */
  payload?: string
  /** The page to which it leads tells it too, as a chat does: while that is in sight, no notification shows. */
  isToldThere?: boolean
}

/** "click": the user tapped the notification. "receive": it came to a browser, which has none to tap. */
export type PushHandler = (message: PushMessage, kind: 'click' | 'receive') => void

interface Driver {
  /** `address` is the socket of the company's own push server. */
  listen(address: string, handler: PushHandler): void
  /** Under which the servers reach this phone. */
  clientId(): Promise<string>
}

const concernsOpenApp = ({ payload, isToldThere }: PushMessage) =>
  payload && !(isToldThere && payload.includes(JSON.stringify(topPage.value?.route.fullPath)))

/** Android takes whole numbers only. After a restart they are others: the list may still show the former ones. */
let lastId = Date.now() % 2 ** 31

/** A notification of the phone's own, for a message that has come to the running app. */
function notify(message: PushMessage) {
  const { title = '', content: body = '' } = message
  void LocalNotifications.schedule({ notifications: [{ id: ++lastId, title, body, extra: message }] })
}

/** A web page that an iPhone shows over the app would hide where the tap leads. */
function takeTap(message: PushMessage, handler: PushHandler) {
  Browser.close().catch(() => {}) // mostly there is none
  handler(message, 'click')
}

const hearTaps = (handler: PushHandler) =>
  LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) =>
    takeTap(notification.extra, handler),
  )

const apple: Driver = {
  listen(_, handler) {
    void hearTaps(handler)
    const read = ({ title, body, data }: { title?: string; body?: string; data?: PushMessage }) => ({
      ...data,
      title,
      content: body,
    })
    // An iPhone shows nothing by itself while the app is open.
    void PushNotifications.addListener('pushNotificationReceived', received => {
      const message = read(received)
      if (concernsOpenApp(message)) notify(message)
    })
    void PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
      takeTap(read(notification), handler),
    )
  },
  async clientId() {
    await PushNotifications.requestPermissions()
    return new Promise((resolve, reject) => {
      void PushNotifications.addListener('registration', ({ value }) => resolve(value))
      void PushNotifications.addListener('registrationError', ({ error }) => reject(new Error(error)))
      void PushNotifications.register()
    })
  },
}

const pause = growingPause(15_000)

const ownId = () => lastingId('pushClientId')

/**
 * Most Android phones sold in China have no push service that an app could rely on. The app keeps a socket of its
 * own there, and shows the notification itself. A browser does the same, without notifications.
 */
const socket: Driver = {
  listen(address, handler) {
    if (!address) return
    if (onPhone) void hearTaps(handler)
    const connect = () => {
      const connection = new WebSocket(new URL(address, location.href).href.replace(/^http/, 'ws'))
      connection.addEventListener('open', () => connection.send(ownId()))
      connection.addEventListener('close', () => pause().then(connect))
      connection.addEventListener('message', ({ data }) => {
        const message: PushMessage = JSON.parse(data)
        if (!onPhone) handler(message, 'receive')
        else if (document.hidden || concernsOpenApp(message)) notify(message)
      })
    }
    connect()
  },
  async clientId() {
    if (onPhone) await LocalNotifications.requestPermissions()
    return ownId()
  },
}

/** Those that still stand in the phone's list: a tap on one would lead the next user to the former one's page. */
export async function withdrawNotifications() {
  const list = platform() === 'ios' ? PushNotifications : LocalNotifications
  if (onPhone) await list.removeAllDeliveredNotifications().catch(() => {})
}

const driver = onPhone && platform() === 'ios' ? apple : socket

export const listenToPush = driver.listen
export const pushClientId = driver.clientId
