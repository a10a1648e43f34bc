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
  /** The member who is responsible, or was last if the customer has no owner. */
  accountId: number
  customerStatus: CustomerStatus
  /** The member who has entered the customer, in markets that count new customers. */
  creatorId?: number
  assistantIds: number[]
  /** Members who may see and visit the customer, though he is somebody else's. */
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
  /** Whether the customer has agreed to being recorded, in markets that ask for it. */
  agreed?: Flag
  /** The ids of the duplicates that have been merged into this one. */
  mergedIds?: number[]
}

interface CustomerVisits {
  /** The latest first. */
  past: PastVisit[]
  lastVisitTime?: string
  /** The day of the next visit that waits or is under way. */
  nextVisitTime?: string
  /** True while a hotline order waits to be handled, which comes before any visit. */
  has400Order?: boolean
}

export type Location = ResidentLocation & { customerId: number; auditId?: number }

/** The rules in which the customer books differ. */
interface CustomerRules {
  /** Fields that only this market's forms save. */
  ownFields: Partial<CustomerFields>
  /** The categories that are companies, whose names a save doesn't change. */
  companies: string[]
  /** The categories whose customers can be merged, also with one of another of them. */
  mergeable: string[]
  /** The categories between which a save can change a customer. */
  convertible: string[]
  /** True if a transfer needs no approval. The former owner may then still read the customer. */
  transfersAtOnce: boolean
  /** True if only people with the customer in their own pool may join as assistants. */
  joinsInPoolOnly: boolean
  /** The fields that an assistant may change. By default all that the owner may. */
  assistantFields?: (keyof CustomerFields | 'painPoints')[]
  /** True if an application for rights needs a reason. */
  asksReason: boolean
  /** The market's names for the person responsible for a customer, and for assistants. */
  roles: Record<RightsKind, string>
  /** The page that shows an approver new transfers and applications for rights. By default the customer's. */
  requestsPage?: () => string
  /**
   * Called when a form was saved as a customer, or as part of one. Closes the record from which the form was made, or
   * refuses.
   */
  closeOrigin: (save: CustomerSave, member: Stored<Member>) => void
  /** Called before every save. Refuses it, or returns the fields that follow from it in this market. */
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

/** A market with its customers. No market reads another's. */
export interface Market {
  /** The beginning of the names of its approvals. */
  title: string
  /** The beginning of its pages' addresses. */
  root: string
  api: CustomerBook
  /** The people who work in the market. */
  audience: Audience
  staff: Staff
  dictionaries: ReturnType<typeof dictionaryShelf>
  labels: Record<'customer' | 'visit', LabelCategory[]>
  rules: CustomerRules
  customers: Collection<Customer>
  locations: Collection<Location>
  /** Called when a customer is merged into another. Subjects whose records name customers move these here. */
  onMerge: ((fromId: number, intoId: number) => void)[]
  /** Called when a member no longer looks after a customer. Subjects hand his open work on to the owner here. */
  onHandOn: ((customerId: number, formerId: number, ownerId: number) => void)[]
  /** Called when a customer has changed. Subjects take new contacts and addresses into their plans here. */
  onChange: ((before: Stored<Customer>, after: Stored<Customer>) => void)[]
  /**
   * What customers have bought. Set by the subject that keeps the market's contracts; until then there are no deals.
   */
  deals: { of(customerId: number): Deals; move(fromId: number, intoId: number): void }
  /** The visits to customers, set by the subject that keeps them. */
  visits: {
    of(customerId: number): CustomerVisits
    /** Whether a visit of this member waits or is under way. */
    hasOpen(customerId: number, memberId: number): boolean
    hasOpenTodo(customerId: number): boolean
  }
  /** Whether the customer has given an order to a rival, set by the subject that keeps these. */
  hasLostOrder(customerId: number): boolean
  /** The monthly plans that hold the customer, from this month on, each as "month,status". */
  plans: { of(customerId: number): string[] }
}

interface Definition extends Pick<
  Market,
  'title' | 'root' | 'api' | 'audience' | 'staff' | 'dictionaries' | 'labels'
> {
  /** The rules that differ from the usual ones. */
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

/** Moves records that name a customer when he is merged into another. */
export const followMerges = <T extends { customerId?: Id }>(market: Market, records: Collection<T>) =>
  market.onMerge.push((fromId, customerId) => {
    for (const { id } of records.all(one => isSame(one.customerId, fromId)))
      records.update(id, { customerId } as Partial<T>)
  })

/** Whether another system keeps an entry, such as a contact from the hotline. No save changes or removes it. */
export const isLocked = (entry: { canModify?: boolean | '' }) => entry.canModify === false

export const phonesOf = ({ phone, contactInfos = [] }: Customer) =>
  [phone ?? '', ...contactInfos.map(one => one.phone)].filter(Boolean)

/**
 * Whether a search finds the customer: by his name, or by the name or number of one of his people. If the digits of a
 * number are hidden, only the whole number finds him, so that nobody can find them out one by one.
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

/**
 * The member who continues work with a customer: the one who began it while he may see the customer, or else the owner.
 */
export const successorOf = (market: Market, customer: Customer, memberId: number) =>
  canRead(market, customer, members.get(memberId)!) ? memberId : customer.accountId

export const pageOfCustomer = ({ root }: Market, { id, customerCate }: Stored<Customer>) =>
  `${root}/client/customDetail?customId=${id}&customerCate=${customerCate}`

/** Lets the member see and visit a customer of somebody else. */
export const admitVisitor = ({ customers }: Market, customer: Stored<Customer>, member: Stored<Member>) =>
  customers.update(customer.id, { visitorIds: union(customer.visitorIds ?? [], [member.id]) })

/** The customer with this id, or the one into whom that customer was merged. */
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
