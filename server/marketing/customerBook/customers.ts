import type { Audience } from '@/api/audience'
import type {
  CustomerBook,
  CustomerFields,
  CustomerIntention,
  Deals,
  Flag,
  Id,
  PainPointRecord,
  PastVisit,
  ResidentLocation,
} from '@/api/customerBook'
import { collection, type Collection, type Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { Refusal } from '@server/core/refusal'
import { unitsReadBy } from '@server/marketing/salesOrganisation'

export interface Customer extends CustomerFields {
  /** Who is responsible. Of an unowned customer: who was, last. */
  accountId: number
  customerStatus: 1 | 2 | 3
  assistantIds: number[]
  /** They may see and visit it, though it is somebody else's. */
  visitorIds?: number[]
  /** The region of the sales organisation in whose pool the customer is. */
  unitId?: number
  createTime: string
  lastVisitTime?: string
  nextVisitTime?: string
  /** The latest first. */
  intentions: CustomerIntention[]
  painPoints: PainPointRecord[]
  visits: PastVisit[]
  isPlanCustomer: Flag
  customerNature?: number
  customerGrade?: number
  hasLostOrder?: boolean
  /** A hotline order waits to be handled first. */
  has400Order?: boolean
  customerTypeConvertFlowId?: string
}

export type Location = ResidentLocation & { customerId: number }

/** A market's customers, and what serves them. No market reads another's. */
export interface Market {
  /** Stands before the names of its approvals. */
  title: string
  api: CustomerBook
  /** Who works in it. */
  audience: Audience
  customers: Collection<Customer>
  locations: Collection<Location>
  /** The categories that can have duplicates. */
  mergeable: string[]
  /** What its customers have bought. Whoever keeps the market's contracts sets it; until then there are none. */
  deals: { of(customerId: number): Deals; move(fromId: number, intoId: number): void }
}

export function marketOf(
  name: string,
  { seed, ...market }: Omit<Market, 'customers' | 'locations' | 'deals'> & { seed: () => Customer[] },
): Market {
  return {
    ...market,
    customers: collection<Customer>(`${name}Customers`, seed),
    locations: collection<Location>(`${name}Locations`),
    deals: { of: () => ({}), move() {} },
  }
}

/** Codes and ids come as numbers and as texts. */
export const isSame = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '')

export const isOwnedBy = ({ accountId, customerStatus }: Customer, member: Stored<Member>) =>
  accountId === member.id && customerStatus !== 1

export const canModify = (customer: Customer, member: Stored<Member>) =>
  isOwnedBy(customer, member) || customer.assistantIds.includes(member.id)

const canRead = (customer: Customer, member: Stored<Member>) =>
  canModify(customer, member) ||
  customer.visitorIds?.includes(member.id) ||
  unitsReadBy(member.id).has(customer.unitId!)

export function customerWith({ customers }: Market, id: Id | undefined) {
  const customer = customers.get(id)
  if (!customer) throw new Refusal('客户不存在', 404, 404)
  return customer
}

export function readable(market: Market, id: Id | undefined, member: Stored<Member>) {
  const customer = customerWith(market, id)
  if (!canRead(customer, member)) throw new Refusal('您无权查看该客户', 403, 403)
  return customer
}

export function modifiable(market: Market, id: Id | undefined, member: Stored<Member>) {
  const customer = customerWith(market, id)
  if (!canModify(customer, member)) throw new Refusal('您无权修改该客户', 403, 403)
  return customer
}
