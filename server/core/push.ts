import type { WebSocket } from 'ws'
import { signedIn } from '@/api/audience'
import { authPushCid } from '@/api/login'
import type { PushMessage } from '@/device/push'
import type { Address } from '@/runtime/pages'
import { collection } from './database'
import { isWorking, members } from './people'
import { serve } from './serve'
import { memberIn } from './session'
import { socketRoute } from './sockets'

/** Where push messages go. A phone belongs to whoever signed in last, for as long as that session lasts. */
export const pushDevices = collection<{ cid: string; platform: string; sessionId: number }>('pushDevices')

serve(authPushCid, signedIn, ({ cid, platform }, { sessionId }) => {
  const phone = { cid, platform, sessionId }
  const known = pushDevices.find(one => one.cid === cid)
  if (known) pushDevices.update(known.id, phone)
  else pushDevices.insert(phone)
})

/** The phones that listen. A changed handler reloads this module; the open sockets outlive it. */
const held = globalThis as { korvelPhones?: Map<string, WebSocket> }
const phones = (held.korvelPhones ??= new Map<string, WebSocket>())

/** A phone says its client id first, and then only listens. */
socketRoute('push', 1024, socket => {
  socket.once('message', data => {
    const cid = String(data)
    phones.set(cid, socket)
    socket.on('close', () => phones.get(cid) === socket && phones.delete(cid))
  })
})

/** What the app opens, and in which organisation. Without a path it shows the messages. */
export interface PushTarget {
  orgId: number
  clickTypeParam: { path?: Address | `${Address}?${string}` }
}

/**
 * Answers how many phones of the member got it. People hear of all their organisations, whichever they are
 * signed in to.
 */
export function push(memberId: number, title: string, content: string, target?: PushTarget | string) {
  const receiver = members.get(memberId)
  if (!receiver || !isWorking(receiver)) return 0
  const payload = typeof target === 'object' ? JSON.stringify(target) : target
  const message: PushMessage = { title, content, payload }
  const reached = pushDevices
    .all(one => memberIn(one.sessionId)?.userId === receiver.userId)
    .flatMap(({ cid }) => phones.get(cid) ?? [])
  reached.forEach(phone => phone.send(JSON.stringify(message)))
  return reached.length
}

/** Whoever has asked for something hears how it ended. It leads nowhere, or the home page would go there by itself. */
export const pushOutcome = (memberId: number, kind: string, title: string, isGranted: boolean) =>
  push(memberId, kind, `${title} ${isGranted ? '已通过' : '被驳回'}`)
