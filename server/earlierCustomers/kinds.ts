import type { CustomerSource, EarlierForm, RoundFindings, WorkCompletion } from '@/api/earlierCustomers'

/** Fields of the earlier pages that today's customer doesn't have. `level` counts if today's customer has none. */
export const annexFields = [
  'wechatNum',
  'level',
  'orgName',
  'orgTrade',
  'orgPeopleNum',
  'orgSale',
  'makerRemark',
  'planVisitTime',
  'backgroundCheck',
  'vehicleOwnership',
] as const

export interface Annex extends Partial<Pick<EarlierForm, (typeof annexFields)[number]>> {
  customerId: number
  sources: CustomerSource[]
}

/** A passage through the sales stages. A customer has at most one that isn't filed. */
export interface Round {
  customerId: number
  startTime: string
  /** The stages that the customer has entered, in their order. */
  moves: { stageSort: number; time: string }[]
  completions: WorkCompletion[]
  findings: RoundFindings
  finishTime?: string
  isFiled?: true
}
