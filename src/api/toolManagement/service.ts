import { allOf, anyOf, engineers, factoryService, inOrg } from '@/api/audience'
import { get, type Declaration, type Paging } from '@/api/operation'

export const root = 'api/tool/v1'
export const tool: Declaration = { okCode: 0 }
export const paged: Declaration = { okCode: 0, paging: ['page', 'size'] }

/** The engineers of the stations that the maker serves directly. */
export const toolKeepers = allOf(engineers, inOrg('FRANCHISEE'))
export const toolUsers = anyOf(toolKeepers, factoryService)

export interface ById {
  id: number | string
}
export interface ListQuery extends Paging {
  keyword?: string
  status?: string
  stationId?: number
}

export interface StationEngineers {
  franchiseeId: number
  franchiseeName: string
  engineers?: { workNo: string; engineerName: string }[]
}

/** The stations whose tools the user can look at. An engineer gets his own only. */
export const getFranchiseeEngineers = get<void, StationEngineers[]>(
  `${root}/stations/franchisee-engineers`,
  tool,
)
