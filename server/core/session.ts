import { collection, type Stored } from './database'
import { members, organisations, users, type Member, type Organisation, type User } from './people'
import { Refusal } from './refusal'
import { digest, newSecret } from './secret'
import { shortLived } from './shortLived'

/** A token is good for one user in one organisation. Only its digest is kept. */
const sessions = collection<{ tokenHash: string; memberId: number }>('sessions')

/** The users who have proved who they are, and still choose an organisation. */
export const signIns = shortLived<number>('signIns', 5)

export interface Session {
  readonly user: Stored<User>
  readonly org: Stored<Organisation>
  readonly member: Stored<Member>
  /** Undefined when nobody is signed in; the three above refuse the call then. */
  readonly token?: string
}

export const sessionEnded = () => new Refusal('登录已失效，请重新登录', 101022, 401)

export function createSession(memberId: number) {
  const token = newSecret()
  sessions.insert({ tokenHash: digest(token), memberId })
  return token
}

export function endSession(token: string) {
  const session = sessions.find(one => one.tokenHash === digest(token))
  if (session) sessions.remove(session.id)
}

/** Ends a session that another one replaces, a minute later: its last calls are still under way. */
export function retireSession(token: string) {
  setTimeout(() => endSession(token), 60_000).unref()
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
  const tokenHash = token && digest(token)
  const session = tokenHash ? sessions.find(one => one.tokenHash === tokenHash) : undefined
  const member = session && members.get(session.memberId)
  const usable = member?.valid && member.workStatus ? member : undefined
  const need = <T>(value: T | undefined): T => {
    if (!value) throw sessionEnded()
    return value
  }
  return {
    token: usable && token,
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
