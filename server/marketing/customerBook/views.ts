/*
 * Turns stored customers into what the pages receive: the full record, the row of a list, the
 * fleets of a scene customer and the figures above a page. Nothing here writes. Each function
 * takes the market first and reads visits, deals, plans and dictionaries through it. Codes get
 * their texts from `textsOf`, which both the record and the row spread into their results. The
 * record depends on who is looking, because `canModify` decides about phone numbers and edit
 * flags, while a row is the same for every member.
 */
import { omit, pick, pickBy } from 'es-toolkit'
import {
  customerCates,
  customerStatusNames,
  fieldDictionaries,
  type CodedField,
  type CustomerListItem,
  type CustomerRecord,
  type FieldTexts,
} from '@/api/customerBook'
import { isSame } from '@/utils/form'
import { maskMiddle } from '@/utils/format'
import type { Stored } from '@server/core/database'
import { nameOf, type Member } from '@server/core/people'
import { canModify, isLocked, ownerIdOf } from './customers'
import type { Customer, Market } from './market'
import { decidesAbout, isInTransfer } from './rights'

/** The texts of a customer's codes, such as `levelName` for `level`. */
export const textsOf = (market: Market, customer: Customer) =>
  Object.fromEntries(
    Object.entries(fieldDictionaries).map(([field, type]) => [
      `${field}Name`,
      market.dictionaries.textOf(type, customer[field as CodedField]) ?? '',
    ]),
  ) as FieldTexts

/** The fleets that drive for a scene customer. */
export const fleetsOf = ({ customers }: Market, id: number) =>
  customers.where('sceneCustomerId', id).filter(one => isSame(one.customerCate, customerCates.fleet))

/** A fleet as the page of its scene customer lists it. */
export const asCarTeam = (market: Market, fleet: Stored<Customer>, member: Stored<Member>) => ({
  id: fleet.id,
  customerId: fleet.id,
  name: fleet.name,
  typeName: textsOf(market, fleet).typeName,
  customerCars: fleet.customerCars ?? [],
  carTeamNature: fleet.carTeamNature ?? '',
  carTeamNatureName: market.dictionaries.textOf('carTeamNature', fleet.carTeamNature) ?? '',
  canModify: canModify(fleet, member),
})

/**
 * A customer as his page shows him to the member. Phone numbers are masked for people who can't change the customer.
 */
export function recordOf(market: Market, customer: Stored<Customer>, member: Stored<Member>): CustomerRecord {
  // `decisionMakers` and `mergedIds` are dropped, and the three lists taken out here go out below
  // under other names. Everything left in `fields` is sent as stored, so a new customer field
  // reaches every reader unless it is omitted here or overridden below.
  const { assistantIds, intentions, painPoints, ...fields } = omit(customer, ['decisionMakers', 'mergedIds'])
  const { past, nextVisitTime } = market.visits.of(customer.id)
  const deals = market.deals.of(customer.id)
  const mayChange = canModify(customer, member)
  // Used for the customer's own number and for both numbers of each contact. A number added to the
  // record has to pass through here too, or readers would see it whole.
  const phoneFor = (phone?: string) => (mayChange ? phone : maskMiddle(phone))
  const ownerId = ownerIdOf(customer)
  // Copies the entries instead of marking the stored ones. A missing list becomes an empty one, so
  // a customer without cars gives [].
  const withRight = <T>(entries: readonly T[] = []) => entries.map(one => ({ ...one, canModify: mayChange }))
  // The order counts: `fields` comes first so that the masked phone, the owner's id and the marked
  // contacts replace the stored values. Spread later, it would bring the unmasked numbers back. A
  // locked contact can't be modified even by someone who may change the customer.
  return {
    ...fields,
    ...textsOf(market, customer),
    phone: phoneFor(customer.phone),
    onlineMarketName:
      customer.onlineMarket == null ? '' : isSame(customer.onlineMarket, 1) ? '上市公司' : '非上市公司',
    sceneCustomerName: market.customers.get(customer.sceneCustomerId ?? undefined)?.name ?? '',
    canModify: mayChange,
    agreed: mayChange ? customer.agreed : undefined,
    accountId: ownerId,
    chargePerson: nameOf(ownerId),
    assistantAccountResps: assistantIds.map(accountId => ({ accountId, accountName: nameOf(accountId) })),
    isPlanCustomer: market.plans.of(customer.id).length ? 1 : 0,
    transferStatus: isInTransfer(market, customer.id) ? 1 : 0,
    awaitsDecision: decidesAbout(market, customer, member),
    labels: customer.labels ?? [],
    contactInfos: (customer.contactInfos ?? []).map(one => ({
      ...one,
      canModify: mayChange && !isLocked(one),
      customerId: customer.id,
      phone: phoneFor(one.phone)!,
      tel: phoneFor(one.tel),
    })),
    customerCars: withRight(customer.customerCars),
    carTeams: fleetsOf(market, customer.id).map(fleet => asCarTeam(market, fleet, member)),
    intentionResps: withRight(intentions).map(one => ({
      ...one,
      bizId: customer.id,
      truckRefResps: withRight(one.truckRefResps),
    })),
    customerBlockList: withRight(painPoints).map(one => ({ ...one, customerId: customer.id })),
    visitDetailsResps: past,
    nextVisitTime,
    contractDealRecordResp: deals,
    haveOrder: deals.customerResps?.length ? 1 : 0,
  }
}

/** The figures above a customer's page. */
export const countsOf = ({ visits, deals }: Market, customer: Stored<Customer>) => ({
  visitNum: visits.of(customer.id).past.length,
  intentionNum: customer.intentions.length + (customer.customerDemandZsyDTO?.demandCurrentUse ? 1 : 0),
  orderNum: deals.of(customer.id).customerResps?.length ?? 0,
})

/** A masked phone number. It always has four stars, by which the pages know that a hotline order waits. */
const starred = (phone = '') => `${phone.slice(0, 3)}****${phone.slice(7)}`

/** A customer as the lists show him. */
export function rowOf(market: Market, customer: Stored<Customer>): Omit<CustomerListItem, 'canSelected'> {
  // `labels` may be missing in a stored customer, and the default lets the `map` below run on an
  // empty list.
  const { id, name, labels = [], sceneCustomerId, assistantIds, customerStatus } = customer
  // With `||` an empty number also gives way to that of the first contact.
  const phone = customer.phone || customer.contactInfos?.[0]?.phone
  const { customerCate, type, level, sceneType } = customer
  const { createTime, province, provinceName, city, cityName, areaName } = customer
  // `has400Order` decides about the phone below: an eleven-digit number then keeps its first three
  // and last four digits, and a missing one becomes just the four stars. Without such an order the
  // row carries the number whole.
  const { lastVisitTime, has400Order } = market.visits.of(id)
  // `customerCateName` is taken out of the texts because the row sends it even when it is empty.
  // The others go through the filter for empty fields.
  const { customerCateName, ...texts } = textsOf(market, customer)
  // Joining an empty list gives '', so a customer without labels or assistants loses those fields
  // in `pickBy`. Only the six picked texts are sent; one for a new coded field has to be named
  // here.
  const optional = {
    ...pick(texts, [
      'typeName',
      'classificationName',
      'levelName',
      'orgNatureName',
      'sourceName',
      'sceneTypeName',
    ]),
    customerLabel: labels.map(one => one.labelName).join(),
    sceneCustomerName: market.customers.get(sceneCustomerId ?? undefined)?.name,
    assistants: assistantIds.map(nameOf).join('、'),
  }
  // Fields outside `optional` skip the filter and stay in the row even when empty. The expected
  // time of purchase comes from the first intention that is still open, so closed ones before it
  // are passed over.
  return {
    ...pickBy(optional, Boolean), // empty fields are left out to keep lists small
    id,
    name,
    phone: has400Order ? starred(phone) : phone,
    customerCate,
    type,
    level,
    sceneType,
    customerCateName,
    labels,
    province,
    provinceName,
    city,
    cityName,
    areaName,
    chargePerson: nameOf(customer.accountId),
    chargeAccountId: customer.accountId,
    cusProperty: customer.cusProperty,
    createTime,
    lastVisitTime,
    predictBuyTime: customer.intentions.find(one => one.demandFlag)?.predictBuyTime,
    customerStatus,
    customerStatusName: customerStatusNames.text(customerStatus),
    ...market.staff.placeInCompany(customer.unitId),
  }
}
