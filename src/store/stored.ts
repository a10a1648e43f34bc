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

/** The stored session. The user and the organisations stay after signing out, for the next sign-in. */
export const kept = {
  token: stored<string>('Token', ofSession),
  /** The token of a sign-out that the server doesn't know of yet. */
  endedToken: stored<string>('endedToken', ofPhone),
  userData: stored<UserRecord>('userData', ofPhone),
  org: (userId?: number) => stored<OrgRecord>(`org_${userId}`, ofPhone),
  orgs: (userId?: number) => stored<OrgRecord[]>(`orgs_${userId}`, ofPhone),
  settings: stored<FranchiseeSettings>('settings', ofOrganisation),
  employeeInfo: stored<EmployeeInfo>('employeeInfo', ofOrganisation),
  menusList: stored<MenuItem[]>('menusList', ofOrganisation),
  roleList: stored<string[]>('roleList', ofOrganisation),
  digitalMarketingRole: stored<MarketingRole>('digitalMarketingRole', ofOrganisation),
  /** A menu category from a link of the chat platform, which hides other menus. */
  defaultCategoryId: stored<string>('defaultCategoryId', ofSession),
  imUserId: stored<string>('imUserId', ofPhone),
  /** The page of a link whose user had to sign in first. */
  linkedPage: stored<string>('linkedPage', ofPhone),
  /** The payload of a tapped push message, until the home page has opened its address. */
  pushPayload: stored<unknown>('pushClickTypeUrlPayload', { of: 'user' }),
}

/** Loaded anew at each sign-in. */
export const loadedAtSignIn = [
  kept.token,
  kept.settings,
  kept.employeeInfo,
  kept.menusList,
  kept.roleList,
  kept.digitalMarketingRole,
  kept.defaultCategoryId,
]

/** The user and the organisation that are signed in, or were last. */
export const presentMember = () => `${kept.userData.get()?.userId}/${kept.userData.get()?.orgId}`
