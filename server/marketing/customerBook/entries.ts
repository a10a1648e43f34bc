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
import { isCompany, isLocked, type Customer, type Market } from './customers'

// How a save changes the lists in a customer's record: contacts, trucks, requirements and pain points.

interface Entry {
  id?: Id
  canModify?: boolean | ''
}

/** What pages note on an entry, or follows from its place. */
const notes = ['canModify', 'customerId', 'bizId']

/**
 * Whether a form says of a value what the record has. It may show a phone masked, and what nobody has said as any empty
 * value.
 */
export function agrees(sent: unknown, known: unknown): boolean {
  if (typeof sent === 'object' && sent) {
    const parts = Object(known ?? (Array.isArray(sent) ? [] : {}))
    if (Array.isArray(sent) && sent.length !== parts.length) return false
    return Object.entries(sent).every(([name, value]) => agrees(value, parts[name]))
  }
  const [said, had] = [sent, known].map(value => (isEmpty(value) || value === unanswered ? '' : value))
  return isSame(said, had) || said === maskMiddle(String(had))
}

/** The entry that the record has, where the sent one says no more; else the sent one, under its id there or a new one. */
function kept<T extends Entry>(sent: T, known?: T): T {
  const said = omit(sent, notes as (keyof T)[]) as unknown as T
  return known && agrees(said, known) ? known : { ...said, id: known?.id ?? newId() }
}

/** A list as a form sends it. Locked entries stay, and stay as they are. */
export function withChanged<T extends Entry>(before: readonly T[] = [], sent = before) {
  const changed = sent.map(one => {
    const known = before.find(old => isSame(old.id, one.id))
    return known && isLocked(known) ? known : kept(one, known)
  })
  return uniqBy([...changed, ...before.filter(isLocked)], one => one.id)
}

/** By which contacts and pain points are told apart. An e-mail counts where there is no phone. */
const marks = ['name', 'blockDesc']
export const isAlike = (one: Partial<ContactInfo>, other: Partial<ContactInfo>) =>
  isSame(one.phone || one.email, other.phone || other.email) &&
  marks.every(mark => isSame(one[mark as never], other[mark as never]))

/** The contacts of both, each number once. Without one, a name with its e-mail tells them apart. */
export const joinedContacts = (...customers: Pick<CustomerFields, 'contactInfos'>[]) =>
  uniqWith(
    customers.flatMap(one => one.contactInfos ?? []),
    (one, other) => (one.phone ? one.phone === other.phone : Boolean(one.email) && isAlike(one, other)),
  )

/** Whoever was known by this name and number, where a save has corrected them. */
export function correctedContact(
  before: Customer,
  after: Customer,
  { name, phone }: Partial<Pick<ContactInfo, 'name' | 'phone'>>,
) {
  const known = before.contactInfos?.find(one => one.name === name && one.phone === phone)
  const contact = after.contactInfos?.find(one => isSame(one.id, known?.id))
  return known && contact && !isAlike(known, contact) ? contact : undefined
}

/** A person who becomes a company stays one of its contacts. Abroad, a contact's number has a dialling code. */
export function withFormerSelf(market: Market, before: Customer, after: Customer): Partial<Customer> {
  const { name, phone, nationCode, nationName } = before
  const hasNumber = phone && (nationName || !('nationName' in market.rules.ownFields))
  if (!hasNumber || isCompany(market, before) || !isCompany(market, after)) return {}
  const self = kept<ContactInfo>({ name, phone, nationCode, nationName })
  return { contactInfos: joinedContacts(after, { contactInfos: [self] }) }
}

const numberFields = ['phone', 'nationCode', 'nationName'] as const

/**
 * Whoever isn't a company has his number twice, for it is a contact's, too. Corrected there, it is his as well. What he
 * corrects himself goes to that contact only if he is that himself.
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
 * A customer has one open requirement at most: the one that is sent takes its place, or closes it. A closed one
 * never opens again.
 */
export function withIntention(before: readonly CustomerIntention[] = [], { intention }: CustomerSave) {
  const known = before.find(one => (intention?.id ? isSame(one.id, intention.id) : one.demandFlag))
  if (!intention || (known && !known.demandFlag)) return [...before]
  const { intentionTruckRef, demandFlag, ...rest } = intention
  const entry = kept<CustomerIntention>(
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

/** A solved pain point stays as it is, and none goes away. A new one that is sent again is still the same. */
export function withPainPoints(
  before: Customer['painPoints'] = [],
  { customerBlockReqs = [] }: CustomerSave,
) {
  const sent = customerBlockReqs.map(one => {
    const known = before.find(old =>
      one.id ? isSame(old.id, one.id) : !old.hasResolved && isAlike(old, one),
    )
    return known?.hasResolved ? known : kept(one, known)
  })
  return [
    ...before.map(one => sent.find(other => other.id === one.id) ?? one),
    ...sent.filter(one => !before.some(old => old.id === one.id)),
  ]
}
