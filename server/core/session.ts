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
  /** The session before it, which ends once this one is heard of. */
  replaces?: number
}
const sessions = collection<StoredSession>('sessions')

/** The users who have proved who they are, and still choose an organisation. */
export const signIns = shortLived<number>('signIns', 5)

/** The sessions from which no call has come, by the tickets that brought them: the answer may have got lost. */
export const unheard = shortLived<number>('unheardSessions', 5)

export interface Session {
  readonly sessionId: number
  readonly user: Stored<User>
  readonly org: Stored<Organisation>
  readonly member: Stored<Member>
  /** Undefined when nobody is signed in; all above refuse the call then. */
  readonly token?: string
}

export const sessionEnded = () => new Refusal('登录已失效，请重新登录', 101022, 401)

export function createSession(memberId: number, replaces?: number) {
  for (const { id } of sessions.all(({ until = Infinity }) => until <= now())) sessions.remove(id)
  const token = newSecret()
  sessions.insert({ tokenHash: digest(token), memberId, replaces })
  return token
}

/** With the sessions that it replaced, which may have some seconds left. */
export function endSession(id: number) {
  const former = sessions.get(id)?.replaces
  sessions.remove(id)
  if (former) endSession(former)
}

/** A call proves that its token has arrived. The session before ends a minute later: its last calls are under way. */
function hearOf({ id, replaces }: Stored<StoredSession>) {
  unheard.removeWhere(one => one === id)
  const former = sessions.get(replaces)
  if (former && !former.until) sessions.update(former.id, { until: now() + 60_000 })
}

/**
 * Whose session it is, for as long as it lasts: nobody's once the member has signed out, is disabled or has left.
 * What outlives a call, such as a socket, asks this each time.
 */
export function memberIn(sessionId?: number) {
  const { memberId, until = Infinity } = sessions.get(sessionId) ?? {}
  const member = until > now() ? members.get(memberId) : undefined
  return member && isWorking(member) ? member : undefined
}

/** Ends all sessions of a user but the one that asks for it, as after a new password. */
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
  const usable = session && memberIn(session.id)
  if (usable) hearOf(session)
  const need = <T>(value: T | undefined): T => {
    if (!value) throw sessionEnded()
    return value
  }
  return {
    token: usable && token,
    get sessionId() {
      return need(usable && session).id
    },
    get member() {
      return need(usable)
    },
    get user() {
      return need(users.get(need(usable).userId))
    },
    get org() {
      return need(organisations.get(need(usable).orgId))
    },
  }
}
