import type { WebSocket } from 'ws'
import { signedIn } from '@/api/audience'
import { authPushCid } from '@/api/login'
import type { PushMessage } from '@/device/push'
import type { Address, Link } from '@/runtime/pages'
import { collection } from './database'
import { isWorking, members } from './people'
import { isCaller, serve } from './serve'
import { memberOfSession } from './session'
import { socketRoute } from './sockets'

/** The phones that get push messages. Each belongs to whoever signed in last, for as long as that session lasts. */
export const pushDevices = collection<{ cid: string; platform: string; sessionId: number }>('pushDevices')

serve(authPushCid, signedIn, ({ cid, platform }, { sessionId }) => {
  const known = pushDevices.find(one => one.cid === cid)
  pushDevices.upsert(known, { cid, platform, sessionId })
})

/**
 * The open sockets by client id, kept outside the module, which is loaded again when a handler's source has changed.
 */
const held = globalThis as { korvelPhones?: Map<string, WebSocket> }
const phones = (held.korvelPhones ??= new Map<string, WebSocket>())

/** A phone sends its client id first, and then only listens. */
socketRoute('push', 1024, socket => {
  socket.once('message', data => {
    const cid = String(data)
    phones.set(cid, socket)
    socket.on('close', () => phones.get(cid) === socket && phones.delete(cid))
  })
})

/**
 * Returns how many of the member's phones got the message. People hear of all their organisations, whichever they are
 * signed in to.
 */
export function sendPush(memberId: number, messageTo: (platform: string) => PushMessage) {
  const receiver = members.get(memberId)
  if (!receiver || !isWorking(receiver)) return 0
  const reached = pushDevices.all(
    ({ cid, sessionId }) => phones.has(cid) && memberOfSession(sessionId)?.userId === receiver.userId,
  )
  for (const { cid, platform } of reached) phones.get(cid)!.send(JSON.stringify(messageTo(platform)))
  return reached.length
}

/** The page that a tap on the message opens, in the receiver's organisation. */
type Target = Address | `${Address}?${string}` | Link

/**
 * Tells a member something, but not whoever has just caused it himself. A browser gets no target: it would open that at
 * once, without a tap.
 */
export function push(
  memberId: number,
  title: string,
  content: string,
  path: Target,
  { pageShowsIt }: Pick<PushMessage, 'pageShowsIt'> = {},
) {
  const receiver = members.get(memberId)
  if (!receiver || isCaller(receiver)) return
  const payload = JSON.stringify({ orgId: receiver.orgId, clickTypeParam: { path } })
  sendPush(memberId, platform => ({
    title,
    content,
    ...(platform !== 'web' && { payload, pageShowsIt }),
  }))
}

/** Tells an applicant how his request has ended, and why it was refused. */
export const pushOutcome = (
  memberId: number,
  kind: string,
  title: string,
  isGranted: boolean,
  target: Target,
  reason = '',
) => push(memberId, kind, `${title} ${isGranted ? '已通过' : `被驳回${reason && `：${reason}`}`}`, target)
