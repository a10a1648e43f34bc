import { now } from './clock'
import { collection, type Stored } from './database'
import { isWorking, members, organisations, users, type Member, type Organisation, type User } from './people'
import { Refusal } from './refusal'
import { digest, newSecret } from './secret'
import { shortLived } from './shortLived'

/** A token is good for one user in one organisation. Only its digest is kept. */
interface StoredSession {
  tokenHash: string
  memberId: number
  until?: number
  /** The session that this one replaces, which ends soon after the first call with the new token. */
  replaces?: number
}
const sessions = collection<StoredSession>('sessions')

/** Users who have proved who they are, and still have to choose an organisation. */
export const signIns = shortLived<number>('signIns', 5)

export interface Session {
  readonly sessionId: number
  readonly user: Stored<User>
  readonly org: Stored<Organisation>
  readonly member: Stored<Member>
  /** Undefined when nobody is signed in. Reading any field above then refuses the call. */
  readonly token?: string
}

export const sessionEnded = () => new Refusal('登录已失效，请重新登录', 101022, 401)

export function createSession(memberId: number, replaces?: number) {
  for (const { id } of sessions.all(({ until = Infinity }) => until <= now())) sessions.remove(id)
  const token = newSecret()
  sessions.insert({ tokenHash: digest(token), memberId, replaces })
  return token
}

/** Ends a session, and those that it has replaced, which may have some seconds left. */
export function endSession(id: number) {
  const former = sessions.get(id)?.replaces
  sessions.remove(id)
  if (former) endSession(former)
}

/**
 * Ends the session that this one has replaced, in a minute, when its last calls are answered. A call with the new token
 * shows that the app has received it.
 */
function endReplaced({ replaces }: Stored<StoredSession>) {
  const former = sessions.get(replaces)
  if (former && !former.until) sessions.update(former.id, { until: now() + 60_000 })
}

/**
 * The member whose session it is. Undefined once he has signed out, is disabled or has left. Sockets, which outlive a
 * call, ask this each time.
 */
export function memberOfSession(sessionId?: number) {
  const { memberId, until = Infinity } = sessions.get(sessionId) ?? {}
  const member = until > now() ? members.get(memberId) : undefined
  return member && isWorking(member) ? member : undefined
}

/** Ends all sessions of a user except the one with this token, as after a new password. */
export function endOtherSessions(userId: number, token = '') {
  signIns.removeWhere(one => one === userId)
  const others = sessions.all(
    one => members.get(one.memberId)?.userId === userId && one.tokenHash !== digest(token),
  )
  for (const { id } of others) sessions.remove(id)
}

export function endAllSessions() {
  for (const { id } of sessions.all()) sessions.remove(id)
}

export function sessionOf(authorization = ''): Session {
  const token = authorization.replace(/^Bearer /, '')
  const [session] = token ? sessions.where('tokenHash', digest(token)) : []
  const caller = session && memberOfSession(session.id)
  if (caller) endReplaced(session)
  const need = <T>(value: T | undefined): T => {
    if (!value) throw sessionEnded()
    return value
  }
  return {
    token: caller && token,
    get sessionId() {
      return need(caller && session).id
    },
    get member() {
      return need(caller)
    },
    get user() {
      return need(users.get(need(caller).userId))
    },
    get org() {
      return need(organisations.get(need(caller).orgId))
    },
  }
}
