import type { WebSocket } from 'ws'
import { signedIn } from '@/api/audience'
import { authPushCid } from '@/api/login'
import type { PushMessage } from '@/device/push'
import type { Address, Link } from '@/runtime/pages'
import { collection } from './database'
import { isWorking, members } from './people'
import { isCalling, serve } from './serve'
import { memberIn } from './session'
import { socketRoute } from './sockets'

/** Where push messages go. A phone belongs to whoever signed in last, for as long as that session lasts. */
export const pushDevices = collection<{ cid: string; platform: string; sessionId: number }>('pushDevices')

serve(authPushCid, signedIn, ({ cid, platform }, { sessionId }) => {
  const known = pushDevices.find(one => one.cid === cid)
  pushDevices.upsert(known, { cid, platform, sessionId })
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

/**
 * Answers how many phones of the member got it. People hear of all their organisations, whichever they are
 * signed in to.
 */
export function sendPush(memberId: number, messageTo: (platform: string) => PushMessage) {
  const receiver = members.get(memberId)
  if (!receiver || !isWorking(receiver)) return 0
  const reached = pushDevices.all(
    ({ cid, sessionId }) => phones.has(cid) && memberIn(sessionId)?.userId === receiver.userId,
  )
  for (const { cid, platform } of reached) phones.get(cid)!.send(JSON.stringify(messageTo(platform)))
  return reached.length
}

/** What a tap opens, in the organisation of whoever gets the message. */
type Target = Address | `${Address}?${string}` | Link

/** A browser has nothing to tap, and would go to the target by itself. Nobody is told what he has just done himself. */
export function push(memberId: number, title: string, content: string, path: Target, isToldThere = false) {
  const receiver = members.get(memberId)
  if (!receiver || isCalling(receiver)) return
  const payload = JSON.stringify({ orgId: receiver.orgId, clickTypeParam: { path } })
  sendPush(memberId, platform => ({
    title,
    content,
    ...(platform !== 'web' && { payload, isToldThere }),
  }))
}

/** Whoever has asked for something hears how it ended, and why it was refused. */
export const pushOutcome = (
  memberId: number,
  kind: string,
  title: string,
  isGranted: boolean,
  target: Target,
  reason = '',
) => push(memberId, kind, `${title} ${isGranted ? '已通过' : `被驳回${reason && `：${reason}`}`}`, target)
