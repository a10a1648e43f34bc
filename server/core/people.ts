import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { once } from 'es-toolkit'
import {
  type EmployeeInfo,
  type FranchiseeSettings,
  type MarketingRole,
  type OrgCategory,
  type OrgType,
} from '@/api/login'
import { allActors, allDemoOrganisations, at, demoPassword } from './cast'
import { collection, type Stored } from './database'

export interface User {
  phone: string
  nationCode: string
  name: string
  avatar: string
  passwordHash: string
}

export interface Organisation extends Pick<FranchiseeSettings, 'fictitionFlag'> {
  name: string
  icon: string
  orgExtType: OrgType
  /** Its lines of work, the main one first, each with the AI assistant that it offers there. */
  categorys: OrgCategory[]
}

/** A user's place in one organisation. Its id is the `accountId` that the app shows and sends. */
export interface Member extends EmployeeInfo {
  userId: number
  orgId: number
  /** False: the account is disabled here. */
  valid: boolean
  /** False: the user has left. */
  workStatus: boolean
  digitalMarketingRole: MarketingRole
  position: string
  /** Further roles that an audience may ask for. */
  roles: string[]
}

/** Whether the role is the member's position or one of his further roles. */
export const hasRole = ({ position, roles }: Member, role: string) =>
  position === role || roles.includes(role)

export function hashPassword(password: string, salt = randomBytes(16).toString('hex')) {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}

const noPassword = `none:${'0'.repeat(64)}`

/**
 * Whether the password is right. This takes as long for an unknown user as for a known one, so the time doesn't tell
 * who has an account.
 */
export function isPasswordOf(user: User | undefined, password: string) {
  const passwordHash = user?.passwordHash ?? noPassword
  const [salt] = passwordHash.split(':')
  return timingSafeEqual(Buffer.from(hashPassword(password, salt)), Buffer.from(passwordHash))
}

/** The names of the organisations' lines of work, by `orgCategoryId`. */
export const categoryNames: Record<number, string> = {
  1: '服务站',
  2: '整车营销',
  19: '专属服务',
  140: '综合办公',
  144: '园区招商',
}

export const organisations = collection<Organisation>('organisations', () =>
  allDemoOrganisations().map(({ id, name, type, categories, fictitionFlag = false }) => ({
    id,
    name,
    icon: '',
    orgExtType: type,
    categorys: categories.map(([orgCategoryId, aiAgentName], index) => ({
      orgCategoryId,
      orgExtType: type,
      ...(aiAgentName && { aiIntegrate: true, aiAgentId: `agent-${index + 1}`, aiAgentName }),
    })),
    fictitionFlag,
  })),
)

/** Hashing is slow on purpose, so it is done once for all demo users, also where tests make them anew. */
const demoPasswordHash = once(() => hashPassword(demoPassword))

export const users = collection<User>('users', () =>
  allActors().map(({ userId: id, phone, name }) => ({
    id,
    phone,
    nationCode: '+86',
    name,
    avatar: '',
    passwordHash: demoPasswordHash(),
  })),
)

export const members = collection<Member>('members', () =>
  allActors().flatMap(actor =>
    actor.jobs.map(({ org, position, roles = [], marketing = 'NONE', valid = true, workStatus = true }) => {
      const { memberId: id, userId, orgId, name } = at(actor, org)
      return {
        id,
        userId,
        orgId,
        valid,
        workStatus,
        digitalMarketingRole: marketing,
        position,
        roles,
        name,
        domainAccount: `u${userId}`,
        workNo: `K${String(id).padStart(6, '0')}`,
      }
    }),
  ),
)

/** A phone number with its country's calling code, "+86" where none is given. */
export const fullNumber = ({ phone, nationCode }: { phone?: string; nationCode?: string }) =>
  `${nationCode || '+86'}${phone ?? ''}`

export const userWithNumber = (number: string): Stored<User> | undefined =>
  users.find(user => fullNumber(user) === number)

export const nameOf = (memberId?: number) => members.get(memberId)?.name ?? ''

/** Whether the account is neither disabled nor that of somebody who has left. */
export const isWorking = ({ valid, workStatus }: Member) => valid && workStatus
