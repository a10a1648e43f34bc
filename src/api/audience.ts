import type { OrgType } from './login'

/** Who may call an operation, or gets a menu entry. Plain data: name one once, and use it for both. */
export type Audience =
  | 'anybody'
  | 'signedIn'
  | { orgTypes: OrgType[] }
  | { roles: string[] }
  | { code: string }
  | { anyOf: Audience[] }
  | { allOf: Audience[] }

/** What an audience asks about somebody who is signed in. */
export interface Standing {
  orgType: OrgType
  /** The position ("销售代表"), and further roles such as the one in digital marketing ("OWNER"). */
  roles: readonly string[]
  /** Permission codes. */
  codes: readonly string[]
}

/** Also those who aren't signed in. */
export const anybody: Audience = 'anybody'
export const signedIn: Audience = 'signedIn'
/** The people of organisations of any of these kinds. */
export const inOrg = (...orgTypes: OrgType[]): Audience => ({ orgTypes })
/** Those with any of these roles. */
export const withRole = (...roles: string[]): Audience => ({ roles })
/** Those whose menu list holds this permission code. */
export const withCode = (code: string): Audience => ({ code })
export const anyOf = (...audiences: Audience[]): Audience => ({ anyOf: audiences })
export const allOf = (...audiences: Audience[]): Audience => ({ allOf: audiences })

/** The people of all the truck maker's companies, also those that sell abroad or rent out premises. */
export const maker = inOrg('KORVEL_FACTORY')
/** The people of its sales company, which also runs the service centre and checks the trucks. */
export const factory = withRole('factory')
/** The people of service stations, at home and abroad. */
export const stations = inOrg('FRANCHISEE', 'SOCIAL', 'INTL_SOCIAL')

/** Each tile for a page of the app's earlier versions opens one demo record, which these people may read. */
export const keepersOfEarlierRecords = withRole('earlierRecords')

/** Those who repair trucks. */
export const engineers = allOf(stations, withRole('服务工程师', '技师', 'Engineer'))
export const stationManagers = allOf(stations, withRole('站长', '服务经理'))

/** The stations at home, which work service orders. */
export const homeStations = inOrg('FRANCHISEE', 'SOCIAL')
/** Those at the factory who watch the stations' work. */
export const factoryService = allOf(factory, withRole('factoryService'))
export const serviceStaff = anyOf(homeStations, factoryService)
/** Who reads what a station asks the factory for: an approval can be handed on to anybody at the maker. */
export const serviceReaders = anyOf(homeStations, maker)

/** In a store, those who call its leads, those who hand them out, and both. */
export const consultants = withRole('SALER', 'OWNERPLUS')
export const storeManagers = withRole('OWNER', 'OWNERPLUS')
export const storeStaff = withRole('SALER', 'OWNER', 'OWNERPLUS')

/** Everybody in the sales organisation, whatever their level. */
export const salesForce = withRole('salesForce')
export const provinceManagers = withRole('provinceManager')
export const branchHeads = withRole('branchHead')
/** They may read the data of the whole country. */
export const salesAdministrators = withRole('salesAdministrator')

/** Whether somebody belongs to an audience. Whoever isn't signed in has no standing. */
export function admits(audience: Audience, standing?: Standing): boolean {
  if (audience === 'anybody') return true
  if (!standing) return false
  if (audience === 'signedIn') return true
  if ('orgTypes' in audience) return audience.orgTypes.includes(standing.orgType)
  if ('roles' in audience) return audience.roles.some(role => standing.roles.includes(role))
  if ('code' in audience) return standing.codes.includes(audience.code)
  if ('anyOf' in audience) return audience.anyOf.some(one => admits(one, standing))
  return audience.allOf.every(one => admits(one, standing))
}
