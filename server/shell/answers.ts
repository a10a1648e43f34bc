import { partition } from 'es-toolkit'
import {
  orgRefusalOf,
  type OrgRecord,
  type SignInAnswer,
  type TokenAnswer,
  type UserRecord,
} from '@/api/login'
import type { Stored } from '@server/core/database'
import { members, organisations, users, userWithNumber, type Member, type User } from '@server/core/people'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { createSession, signIns } from '@server/core/session'

/**
 * The user with this number. Ask only after a proof that the caller owns it, since the refusal tells who has no
 * account.
 */
export function ownerOf(number: string) {
  const user = userWithNumber(number)
  refuseUnless(user, '该手机号尚未开通，请联系管理员')
  return user
}

const mayEnter = ({ valid, workStatus }: Pick<OrgRecord, 'valid' | 'workStatus'>) => valid && workStatus

/** The user's organisations. Those that he may enter come first, since the app enters the first one. */
function orgsOf(userId: number): OrgRecord[] {
  const memberships = members.where('userId', userId)
  return partition(memberships, mayEnter)
    .flat()
    .map(({ id: accountId, name: accountName, orgId, valid, workStatus }) => {
      const { id, name, icon, orgExtType, categorys } = organisations.get(orgId)!
      const { orgCategoryId } = categorys[0]
      return { id, name, icon, valid, workStatus, orgExtType, orgCategoryId, accountId, accountName }
    })
}

/** The user's membership of an organisation, which is refused if he may not enter it. */
export function membershipIn(userId: number, orgId: unknown) {
  const member = members.where('userId', userId).find(one => one.orgId === Number(orgId))
  refuseUnless(member, '您不属于该公司')
  const refusal = orgRefusalOf(member)
  if (refusal) throw new Refusal(refusal)
  return member
}

function userRecord({ id: accountId, userId, orgId, name: accountName }: Stored<Member>): UserRecord {
  const { name, phone, nationCode, avatar } = users.get(userId)!
  const { name: orgName, orgExtType, categorys } = organisations.get(orgId)!
  return {
    userId,
    accountId,
    accountName,
    accountAvator: avatar,
    username: name,
    name,
    phone,
    nationCode,
    orgId,
    orgName,
    orgExtType,
    orgExtId: orgId,
    categorys,
  }
}

/** The answer to a sign-in after which the user chooses an organisation. */
export const signInAnswer = ({ id }: Stored<User>): SignInAnswer => ({
  userId: id,
  orgs: orgsOf(id),
  ticket: signIns.issue(id),
})

/** The answer with a new session in one organisation, which may replace another session. */
export const tokenFor = (member: Stored<Member>, replaces?: number): TokenAnswer => ({
  access_token: createSession(member.id, replaces),
  additional_user: userRecord(member),
})

/** The answer to a sign-in that chooses the organisation itself: that of last time, if the user may still enter it. */
export function signInToLastOrg({ id: userId }: Stored<User>, lastOrgId?: unknown): TokenAnswer {
  const orgs = orgsOf(userId)
  const open = orgs.filter(mayEnter)
  const org = open.find(({ id }) => id === Number(lastOrgId)) ?? open[0]
  if (org) return { ...tokenFor(membershipIn(userId, org.id)), orgs }
  // There is no organisation to enter. The app tells the user why, from the list.
  return { access_token: '', additional_user: { userId } as UserRecord, orgs }
}
