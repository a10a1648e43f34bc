import type { Audience } from '@/api/audience'
import {
  customerCates,
  type CustomerBook,
  type CustomerFields,
  type CustomerIntention,
  type CustomerSave,
  type CustomerStatus,
  type Deals,
  type Flag,
  type LabelCategory,
  type PainPointRecord,
  type PastVisit,
  type ResidentLocation,
  type RightsKind,
} from '@/api/customerBook'
import type { DecisionMaker } from '@/api/flatVisits'
import { collection, type Collection, type Stored } from '@server/core/database'
import type { dictionarySet } from '@server/core/dictionaries'
import type { Member } from '@server/core/people'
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
  /** Whether the customer has agreed to have his personal data stored, in markets that ask for it. */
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
  /** The categories whose customers can be merged, also across these categories. */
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
  dictionaries: ReturnType<typeof dictionarySet>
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
    /** Whether a to-do to visit the customer, as after a complaint, isn't settled yet. */
    hasOpenTodo(customerId: number): boolean
  }
  /** Whether the customer has given an order to a rival. Set by the subject that keeps lost orders. */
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
