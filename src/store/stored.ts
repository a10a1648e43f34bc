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

/** The session as it lies in the storage. The user and their organisations stay: the next sign-in begins there. */
export const kept = {
  token: stored<string>('Token', ofSession),
  userData: stored<UserRecord>('userData'),
  org: (userId?: number) => stored<OrgRecord>(`org_${userId}`),
  orgs: (userId?: number) => stored<OrgRecord[]>(`orgs_${userId}`),
  settings: stored<FranchiseeSettings>('settings', ofSession),
  employeeInfo: stored<EmployeeInfo>('employeeInfo', ofSession),
  menusList: stored<MenuItem[]>('menusList', ofSession),
  roleList: stored<string[]>('roleList', ofSession),
  digitalMarketingRole: stored<MarketingRole>('digitalMarketingRole', ofSession),
  /** A link from the chat platform narrows the menus to this category. */
  defaultCategoryId: stored<string>('defaultCategoryId', ofSession),
  imUserId: stored<string>('imUserId'),
  /** Of the push message that was tapped, until the home page has followed it. */
  pushPayload: stored<unknown>('pushClickTypeUrlPayload'),
}
