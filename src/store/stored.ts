import type {
  EmployeeInfo,
  FranchiseeSettings,
  MarketingRole,
  MenuItem,
  OrgRecord,
  UserRecord,
} from '@/api/login'
import { stored } from '@/device/storage'

const ofSession = { until: 'signOut' } as const
const ofOrganisation = { until: 'switchOrg' } as const
const ofPhone = { of: 'phone' } as const

/** The session as it lies in the storage. The user and their organisations stay: the next sign-in begins there. */
export const kept = {
  token: stored<string>('Token', ofSession),
  /** Of a sign-out that the server hasn't heard of yet. */
  endedToken: stored<string>('endedToken', ofPhone),
  userData: stored<UserRecord>('userData', ofPhone),
  org: (userId?: number) => stored<OrgRecord>(`org_${userId}`, ofPhone),
  orgs: (userId?: number) => stored<OrgRecord[]>(`orgs_${userId}`, ofPhone),
  settings: stored<FranchiseeSettings>('settings', ofOrganisation),
  employeeInfo: stored<EmployeeInfo>('employeeInfo', ofOrganisation),
  menusList: stored<MenuItem[]>('menusList', ofOrganisation),
  roleList: stored<string[]>('roleList', ofOrganisation),
  digitalMarketingRole: stored<MarketingRole>('digitalMarketingRole', ofOrganisation),
  /** A link from the chat platform narrows the menus to this category. */
  defaultCategoryId: stored<string>('defaultCategoryId', ofSession),
  imUserId: stored<string>('imUserId', ofPhone),
  /** What a link led to whose user had to sign in first. */
  linkedPage: stored<string>('linkedPage', ofPhone),
  /** Of the push message that was tapped, until the home page has followed it. */
  pushPayload: stored<unknown>('pushClickTypeUrlPayload', { of: 'user' }),
}

/** What each sign-in brings anew. */
export const ofOneSignIn = [
  kept.token,
  kept.settings,
  kept.employeeInfo,
  kept.menusList,
  kept.roleList,
  kept.digitalMarketingRole,
  kept.defaultCategoryId,
]

/** Who is signed in, or was last, and in which organisation. */
export const presentMember = () => `${kept.userData.get()?.userId}/${kept.userData.get()?.orgId}`
