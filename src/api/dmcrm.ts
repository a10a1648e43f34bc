import { get, post, type Paging } from '@/api/operation'

/** An entry of a list that the administrators of digital marketing keep. */
export interface ConfigOption {
  id: number
  desc?: string
  configName?: string
  attr1?: string
}

/** Type 2 holds truck models, 6 the intention levels, 15 the ways of delivery. */
export const getTypeList = get<{ typeId: number | string }, { data?: ConfigOption[] }>(
  'api/dmcrm/v1/market-clue/config',
)

/** The groups of the organisation that a user belongs to. */
export const queryRoleGroup = get<{ userId: number }, { groupId: number }[] | undefined>(
  'api/org/v1/group/get-current-group',
)

/** A lead that waits for somebody to call. */
export interface PendingClueItem {
  id: number
  name: string
  phone: string
  /** How far the lead has come, from 10 to 70. */
  followStatus: number
  intentionCarTypeName?: string
  /** From the last call. */
  remark?: string
  assignTime: string
}

/** `commissionType`: 0 waits for the first call, 1 for another one, 2 is overdue. */
export const saleAgentList = get<
  { nameOrPhone: string; commissionType: number } & Paging,
  { list: PendingClueItem[]; total: number }
>('api/dmcrm/app/v1/sale-manage/list-commission')

export const postAddClueInit = post<{ name: string; phone: string }>('api/dmcrm/app/v1/add-clue')
/** Says that the user is calling a lead. */
export const postRecordOperation = get<{ id: number }>('api/dmcrm/app/v1/calling')

/** What to say to a lead at a stage. */
export const queryTalkLibraryList = get<
  { clueId: number; customerName: string; followStatus: number },
  { data?: { id: number; content: string }[] }
>('api/dmcrm/app/v1/talkLibrary/list/personal')
