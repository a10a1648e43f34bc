import { union } from 'es-toolkit'
import type { Audience } from '@/api/audience'
import {
  customerCates,
  customerStatuses,
  type CustomerBook,
  type CustomerFields,
  type CustomerIntention,
  type CustomerSave,
  type CustomerStatus,
  type Deals,
  type Flag,
  type Id,
  type LabelCategory,
  type PainPointRecord,
  type PastVisit,
  type ResidentLocation,
  type RightsKind,
} from '@/api/customerBook'
import type { DecisionMaker } from '@/api/flatVisits'
import { isSame } from '@/utils/form'
import { maskMiddle, readAlike } from '@/utils/format'
import { dialled, mobileIn } from '@/utils/phoneNumbers'
import { collection, type Collection, type Stored } from '@server/core/database'
import type { dictionaryShelf } from '@server/core/dictionaries'
import { finds } from '@server/core/lists'
import { members, type Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { isAskedAbout } from './rights'
import type { Staff } from './staff'

export interface Customer extends CustomerFields {
  /** Who is responsible. Of an unowned customer: who was, last. */
  accountId: number
  customerStatus: CustomerStatus
  /** Where the market counts new customers: who has entered it. */
  creatorId?: number
  assistantIds: number[]
  /** They may see and visit it, though it is somebody else's. */
  visitorIds?: number[]
  /** The region of the sales organisation in whose pool the customer is. */
  unitId?: number
  createTime: string
  /** The latest first. */
  intentions: CustomerIntention[]
  painPoints: PainPointRecord[]
  decisionMakers?: DecisionMaker[]
  customerNature?: number
  customerGrade?: number
  customerTypeConvertFlowId?: string
  /** Where the market asks for it: the customer has agreed to being recorded. */
  agreed?: Flag
  /** The ids of the duplicates that have been merged into this one. */
  mergedIds?: number[]
}

interface CustomerVisits {
  /** The latest first. */
  past: PastVisit[]
  lastVisitTime?: string
  /** The day of the first that waits or is under way. */
  nextVisitTime?: string
  /** A hotline order waits to be handled first. */
  has400Order?: boolean
}

export type Location = ResidentLocation & { customerId: number; auditId?: number }

/** Where the customer books differ. */
interface CustomerRules {
  /** What its forms save beside the fields of every market. */
  ownFields: Partial<CustomerFields>
  /** The categories that are companies. A save doesn't rename them. */
  companies: string[]
  /** The categories that can have duplicates, also in one another. */
  mergeable: string[]
  /** The categories that a save turns into each other. */
  convertible: string[]
  /** A transfer needs no approval, and the former owner may still read the customer. */
  transfersAtOnce: boolean
  /** Nobody joins a customer as its assistant who doesn't have it in the own pool. */
  joinsInPoolOnly: boolean
  /** All that an assistant's save changes. Left out, assistants change what the responsible person does. */
  assistantFields?: (keyof CustomerFields | 'painPoints')[]
  /** An application for rights says why. */
  asksReason: boolean
  /** What its people call the one who is responsible for a customer, and those who assist. */
  roles: Record<RightsKind, string>
  /** Shows an approver the transfers and the applications for rights that are made now. Left out, the customer's does. */
  requestsPage?: () => string
  /** A new form has become a customer, or part of one. Closes the record that it was made from, or refuses. */
  closeOrigin: (save: CustomerSave, member: Stored<Member>) => void
  /** Its own rules, before every save. They refuse it, or answer the fields that follow from it. */
  settle: (changed: Customer, before?: Stored<Customer>) => Partial<Customer>
}

const { scene, fleet, dealer } = customerCates
const usualRules: CustomerRules = {
  ownFields: {},
  companies: [scene, fleet, dealer],
  mergeable: [fleet],
  convertible: [],
  transfersAtOnce: false,
  joinsInPoolOnly: false,
  asksReason: false,
  roles: { charge: '责任人', assist: '协作人' },
  closeOrigin() {},
  settle: () => ({}),
}

/** A market's customers, and what serves them. No market reads another's. */
export interface Market {
  /** Stands before the names of its approvals. */
  title: string
  /** Of its pages in the app. */
  root: string
  api: CustomerBook
  /** Who works in it. */
  audience: Audience
  staff: Staff
  dictionaries: ReturnType<typeof dictionaryShelf>
  labels: Record<'customer' | 'visit', LabelCategory[]>
  rules: CustomerRules
  customers: Collection<Customer>
  locations: Collection<Location>
  /** A subject whose records name customers adds how they follow one that is merged into another. */
  onMerge: ((fromId: number, intoId: number) => void)[]
  /** And how what waits for a customer's owner passes to the new one. */
  onHandOn: ((customerId: number, formerId: number, ownerId: number) => void)[]
  /** And how what is planned with him takes new contacts and a new address. */
  onChange: ((before: Stored<Customer>, after: Stored<Customer>) => void)[]
  /** What its customers have bought. Whoever keeps the market's contracts sets it; until then there are none. */
  deals: { of(customerId: number): Deals; move(fromId: number, intoId: number): void }
  /** The same for the visits to them. */
  visits: {
    of(customerId: number): CustomerVisits
    /** A visit of this member's waits or is under way. */
    hasOpen(customerId: number, memberId: number): boolean
    hasOpenTodo(customerId: number): boolean
  }
  /** The same for the orders that it has given to others. */
  hasLostOrder(customerId: number): boolean
  /** The same for the monthly plans from this month on: each is "month,status". */
  plans: { of(customerId: number): string[] }
}

interface Definition extends Pick<
  Market,
  'title' | 'root' | 'api' | 'audience' | 'staff' | 'dictionaries' | 'labels'
> {
  /** Those that aren't the usual ones. */
  rules: Partial<CustomerRules>
  seed: () => Customer[]
}

export function marketOf(name: string, { rules, seed, ...market }: Definition): Market {
  return {
    ...market,
    rules: { ...usualRules, ...rules },
    customers: collection<Customer>(`${name}Customers`, seed),
    locations: collection<Location>(`${name}Locations`),
    onMerge: [],
    onHandOn: [],
    onChange: [],
    deals: { of: () => ({}), move() {} },
    visits: { of: () => ({ past: [] }), hasOpen: () => false, hasOpenTodo: () => false },
    hasLostOrder: () => false,
    plans: { of: () => [] },
  }
}

/** Records that name a customer follow him when he is merged into another. */
export const followMerges = <T extends { customerId?: Id }>(market: Market, records: Collection<T>) =>
  market.onMerge.push((fromId, customerId) => {
    for (const { id } of records.all(one => isSame(one.customerId, fromId)))
      records.update(id, { customerId } as Partial<T>)
  })

/** An entry that another system keeps, such as a contact from the hotline. No save changes or removes it. */
export const isLocked = (entry: { canModify?: boolean | '' }) => entry.canModify === false

export const phonesOf = ({ phone, contactInfos = [] }: Customer) =>
  [phone ?? '', ...contactInfos.map(one => one.phone)].filter(Boolean)

/**
 * Whether a search means the customer: by his name, or by the name or number of one of his people. Hidden digits match
 * only as a whole number, or a search would give them away one by one.
 */
export function isSought(customer: Customer, typed = '', isHidden = false) {
  const { name, contactInfos: people = [] } = customer
  const abroad = [customer, ...people].map(({ phone, nationName }) => dialled(phone ?? '', nationName))
  const numbers = [...phonesOf(customer), ...abroad, ...people.flatMap(one => one.tel || [])]
  return (
    finds(typed, name, ...people.map(one => one.name)) ||
    numbers.some(
      one => readAlike(one, mobileIn(typed) || typed) || finds(typed, isHidden ? maskMiddle(one) : one),
    )
  )
}

export const isCompany = ({ rules }: Market, { customerCate }: Pick<Customer, 'customerCate'>) =>
  rules.companies.includes(String(customerCate))

export const ownerIdOf = ({ accountId, customerStatus }: Partial<Customer>) =>
  customerStatus === customerStatuses.unowned ? undefined : accountId

export const ownerOf = (customer: Customer) => members.get(ownerIdOf(customer))

export const isOwnedBy = (customer: Customer, member: Stored<Member>) => ownerIdOf(customer) === member.id

export const canModify = (customer: Customer, member: Stored<Member>) =>
  isOwnedBy(customer, member) || customer.assistantIds.includes(member.id)

export const canRead = (market: Market, customer: Customer, member: Stored<Member>) =>
  canModify(customer, member) ||
  customer.visitorIds?.includes(member.id) ||
  market.staff.unitsReadBy(member.id).has(customer.unitId!)

/** Who goes on with what somebody has begun with a customer: he himself while he may see it, and else its owner. */
export const successorOf = (market: Market, customer: Customer, memberId: number) =>
  canRead(market, customer, members.get(memberId)!) ? memberId : customer.accountId

export const pageOfCustomer = ({ root }: Market, { id, customerCate }: Stored<Customer>) =>
  `${root}/client/customDetail?customId=${id}&customerCate=${customerCate}`

/** From now on the member may see and visit the customer, whoever's it is. */
export const admitVisitor = ({ customers }: Market, customer: Stored<Customer>, member: Stored<Member>) =>
  customers.update(customer.id, { visitorIds: union(customer.visitorIds ?? [], [member.id]) })

/** A page may still have the id of a duplicate that has been merged into the customer since. */
export const findCustomer = ({ customers }: Market, id: Id | undefined) =>
  customers.get(id) ?? customers.find(one => one.mergedIds?.includes(Number(id)) ?? false)

export function customerWith(market: Market, id: Id | undefined) {
  const customer = findCustomer(market, id)
  refuseUnless(customer, '客户不存在', 404)
  return customer
}

export function readable(market: Market, id: Id | undefined, member: Stored<Member>) {
  const customer = customerWith(market, id)
  refuseUnless(
    canRead(market, customer, member) || isAskedAbout(market, customer, member),
    '客户不存在，或您无权查看',
    403,
  )
  return customer
}

export function modifiable(market: Market, id: Id | undefined, member: Stored<Member>) {
  const customer = customerWith(market, id)
  refuseUnless(canModify(customer, member), '您无权修改该客户', 403)
  return customer
}
