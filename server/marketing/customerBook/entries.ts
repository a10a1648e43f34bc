import { omit, pick, pickBy, uniqBy, uniqWith } from 'es-toolkit'
import {
  unanswered,
  type ContactInfo,
  type CustomerFields,
  type CustomerIntention,
  type CustomerSave,
  type Id,
} from '@/api/customerBook'
import { isEmpty, isNotEmpty, isSame } from '@/utils/form'
import { maskMiddle, readAlike } from '@/utils/format'
import { nowText } from '@server/core/clock'
import { newId } from '@server/core/database'
import { isCompany, isLocked } from './customers'
import type { Customer, Market } from './market'

// How a save changes the lists in a customer's record: contacts, trucks, requirements and pain points.

interface Entry {
  id?: Id
  canModify?: boolean | ''
}

/** The fields of an entry that aren't stored: they tell the reader's rights, or repeat the customer's id. */
const derivedFields = ['canModify', 'customerId', 'bizId']

/**
 * Whether a sent value says the same as the stored one. A phone may be sent masked, and any empty value stands for a
 * missing one.
 */
export function saysSame(sent: unknown, known: unknown): boolean {
  if (typeof sent === 'object' && sent) {
    const parts = Object(known ?? (Array.isArray(sent) ? [] : {}))
    if (Array.isArray(sent) && sent.length !== parts.length) return false
    return Object.entries(sent).every(([name, value]) => saysSame(value, parts[name]))
  }
  const [said, had] = [sent, known].map(value => (isEmpty(value) || value === unanswered ? '' : value))
  return isSame(said, had) || said === maskMiddle(String(had))
}

/**
 * The entry to store for a sent one. If that says nothing new, it is the known entry; else the sent one, with the known
 * id or a new one.
 */
function entryToStore<T extends Entry>(sent: T, known?: T): T {
  const said = omit(sent, derivedFields as (keyof T)[]) as unknown as T
  return known && saysSame(said, known) ? known : { ...said, id: known?.id ?? newId() }
}

/** The list that a form has sent, with its locked entries unchanged. */
export function withChanged<T extends Entry>(before: readonly T[] = [], sent = before) {
  const changed = sent.map(one => {
    const known = before.find(old => isSame(old.id, one.id))
    return known && isLocked(known) ? known : entryToStore(one, known)
  })
  return uniqBy([...changed, ...before.filter(isLocked)], one => one.id)
}

/** The fields by which contacts and pain points are told apart, beside phone and e-mail. */
const tellingFields = ['name', 'blockDesc']

/** Whether two entries are about the same contact or pain point. An e-mail counts if there is no phone. */
export const isAlike = (one: Partial<ContactInfo>, other: Partial<ContactInfo>) =>
  isSame(one.phone || one.email, other.phone || other.email) &&
  tellingFields.every(field => isSame(one[field as never], other[field as never]))

/**
 * The contacts of several customers together, each number once. Contacts without a number are the same if name and
 * e-mail are.
 */
export const joinedContacts = (...customers: Pick<CustomerFields, 'contactInfos'>[]) =>
  uniqWith(
    customers.flatMap(one => one.contactInfos ?? []),
    (one, other) => (one.phone ? one.phone === other.phone : Boolean(one.email) && isAlike(one, other)),
  )

/** The contact who had this name and number before, if a save has corrected them. */
export function correctedContact(
  before: Customer,
  after: Customer,
  { name, phone }: Partial<Pick<ContactInfo, 'name' | 'phone'>>,
) {
  const known = before.contactInfos?.find(one => one.name === name && one.phone === phone)
  const contact = after.contactInfos?.find(one => isSame(one.id, known?.id))
  return known && contact && !isAlike(known, contact) ? contact : undefined
}

/**
 * When a person becomes a company, the person stays as one of its contacts. Abroad, a contact needs a number with its
 * dialling code.
 */
export function withFormerSelf(market: Market, before: Customer, after: Customer): Partial<Customer> {
  const { name, phone, nationCode, nationName } = before
  const hasNumber = phone && (nationName || !('nationName' in market.rules.ownFields))
  if (!hasNumber || isCompany(market, before) || !isCompany(market, after)) return {}
  const self = entryToStore<ContactInfo>({ name, phone, nationCode, nationName })
  return { contactInfos: joinedContacts(after, { contactInfos: [self] }) }
}

const numberFields = ['phone', 'nationCode', 'nationName'] as const

/**
 * A customer who is a person also stands among his contacts. This keeps the two entries alike: a new number of the
 * contact becomes the customer's, and a corrected name or number of the customer goes to the contact.
 */
export function withOwnNumber(market: Market, before: Customer, after: Customer): Partial<Customer> {
  const { contactInfos = [] } = after
  const known = before.contactInfos?.find(one => one.phone && one.phone === before.phone)
  const contact = contactInfos.find(one => isSame(one.id, known?.id))
  if (!known || !contact?.phone || !after.phone || isCompany(market, after)) return {}
  const hasNewNumber = (now: Partial<ContactInfo>, was: Partial<ContactInfo>) =>
    numberFields.some(field => !isSame(now[field], was[field]))
  if (hasNewNumber(contact, known))
    return hasNewNumber(after, before) ? {} : pickBy(pick(contact, numberFields), isNotEmpty)
  const isCorrected = after.name !== before.name || hasNewNumber(after, before)
  const isHimself = readAlike(contact.name, before.name) && !isLocked(contact)
  const isTaken = contactInfos.some(one => one !== contact && one.phone === after.phone)
  if (!isCorrected || !isHimself || isTaken) return {}
  const himself = { ...contact, ...pick(after, [...numberFields, 'name']) }
  return { contactInfos: contactInfos.map(one => (one === contact ? himself : one)) }
}

/**
 * The requirements after a save. A customer has at most one open requirement, which the sent one replaces or closes. A
 * closed one is never opened again.
 */
export function withIntention(before: readonly CustomerIntention[] = [], { intention }: CustomerSave) {
  const known = before.find(one => (intention?.id ? isSame(one.id, intention.id) : one.demandFlag))
  if (!intention || (known && !known.demandFlag)) return [...before]
  const { intentionTruckRef, demandFlag, ...rest } = intention
  const entry = entryToStore<CustomerIntention>(
    {
      ...rest,
      id: known?.id,
      demandFlag: demandFlag ? 1 : 0,
      truckRefResps: intentionTruckRef.map(truck => omit(truck, ['canModify'])),
    },
    known,
  )
  return entry === known
    ? [...before]
    : [{ ...entry, updateTime: nowText() }, ...before.filter(one => one !== known)]
}

/**
 * The pain points after a save. None is ever removed, and a solved one never changed. A new one that is like an open one
 * replaces it, so that a form sent twice adds it once.
 */
export function withPainPoints(
  before: Customer['painPoints'] = [],
  { customerBlockReqs = [] }: CustomerSave,
) {
  const sent = customerBlockReqs.map(one => {
    const known = before.find(old =>
      one.id ? isSame(old.id, one.id) : !old.hasResolved && isAlike(old, one),
    )
    return known?.hasResolved ? known : entryToStore(one, known)
  })
  return [
    ...before.map(one => sent.find(other => other.id === one.id) ?? one),
    ...sent.filter(one => !before.some(old => old.id === one.id)),
  ]
}
