import { union } from 'es-toolkit'
import { customerStatuses, type Id } from '@/api/customerBook'
import { isSame } from '@/utils/form'
import { maskMiddle, readAlike } from '@/utils/format'
import { dialled, mobileIn } from '@/utils/phoneNumbers'
import type { Collection, Stored } from '@server/core/database'
import { finds } from '@server/core/lists'
import { members, type Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import type { Customer, Market } from './market'
import { isAskedAbout } from './rights'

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
export function isFoundBy(customer: Customer, typed = '', isHidden = false) {
  const { name, contactInfos: people = [] } = customer
  const withCountryCodes = [customer, ...people].map(({ phone, nationName }) =>
    dialled(phone ?? '', nationName),
  )
  const numbers = [...phonesOf(customer), ...withCountryCodes, ...people.flatMap(one => one.tel || [])]
  const wholeNumber = mobileIn(typed) || typed
  const isNumberFound = (number: string) =>
    readAlike(number, wholeNumber) || finds(typed, isHidden ? maskMiddle(number) : number)
  return finds(typed, name, ...people.map(one => one.name)) || numbers.some(isNumberFound)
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

/** Finds a customer for a member who wants to see him, and refuses those who may not. */
export function customerToRead(market: Market, id: Id | undefined, member: Stored<Member>) {
  const customer = customerWith(market, id)
  refuseUnless(
    canRead(market, customer, member) || isAskedAbout(market, customer, member),
    '客户不存在，或您无权查看',
    403,
  )
  return customer
}

/** Finds a customer for a member who wants to change him, and refuses those who may not. */
export function customerToChange(market: Market, id: Id | undefined, member: Stored<Member>) {
  const customer = customerWith(market, id)
  refuseUnless(canModify(customer, member), '您无权修改该客户', 403)
  return customer
}
