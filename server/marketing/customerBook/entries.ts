import { omit, pick, pickBy, uniqBy, uniqWith } from 'es-toolkit'
import type { ContactInfo, CustomerFields, CustomerIntention, CustomerSave, Id } from '@/api/customerBook'
import { isEmpty, isNotEmpty, isSame } from '@/utils/form'
import { maskMiddle, readAlike } from '@/utils/format'
import { nowText } from '@server/core/clock'
import { newId } from '@server/core/database'
import { isCompany, isLocked, type Customer, type Market } from './customers'

// How a save changes the lists in a customer's record: contacts, trucks, labels, requirements and pain points. Others may
// have changed them since its sender loaded them.

interface Entry {
  id?: Id
  canModify?: boolean | ''
  /** Of pain points. */
  hasResolved?: unknown
}

/** What pages note on an entry, or follows from its place. */
const notes = ['canModify', 'customerId', 'bizId']

/** An entry as it is kept, under the id that the record has for it. */
const kept =
  <T extends Entry>(before: readonly T[] = []) =>
  (entry: T) =>
    ({
      ...omit(entry, notes as (keyof T)[]),
      id: before.find(one => isSame(one.id, entry.id))?.id ?? newId(),
    }) as unknown as T

export const isAmong = (ids: readonly Id[] = [], id: Id | undefined) => ids.some(one => isSame(one, id))

/** By which contacts, trucks and pain points are told apart. An e-mail counts where there is no phone. */
const marks = ['name', 'carCate', 'carBrand', 'blockDesc']
export const isAlike = (one: Partial<ContactInfo>, other: Partial<ContactInfo>) =>
  isSame(one.phone || one.email, other.phone || other.email) &&
  marks.every(mark => isSame(one[mark as never], other[mark as never]))

/** A page whose reload has failed sends its new entries once more, and doesn't know their ids yet. */
function withKnownIds<T extends Entry>(before: readonly T[] = [], sent: readonly T[], loadedIds: Id[] = []) {
  const seen = [...loadedIds, ...sent.flatMap(one => one.id || [])]
  const unseen = before.filter(one => !one.hasResolved && !isAmong(seen, one.id))
  return sent.map(one => {
    const place = one.id ? -1 : unseen.findIndex(other => isAlike(one, other))
    return place < 0 ? one : { ...one, id: unseen.splice(place, 1)[0].id }
  })
}

/** The record's entries, with those of the request that it lacks. */
export const withAdded = <T extends Entry>(before: readonly T[] = [], sent: readonly T[] = []) => [
  ...before,
  ...withKnownIds(before, sent)
    .filter(one => !before.some(other => isSame(other.id, one.id)))
    .map(kept<T>()),
]

/** The entries of the request. Those that its sender had never loaded stay, and so do the locked ones. */
export function withChanged<T extends Entry>(
  before: readonly T[] = [],
  sent?: readonly T[],
  loadedIds?: Id[],
) {
  if (!sent) return [...before]
  const changed = withKnownIds(before, sent, loadedIds).map(
    one => before.find(old => isLocked(old) && isSame(old.id, one.id)) ?? kept(before)(one),
  )
  const stays = (one: T) => isLocked(one) || !isAmong(loadedIds, one.id)
  return uniqBy([...changed, ...before.filter(stays)], one => one.id)
}

/** The same for labels. */
export function withLabels(before: Customer['labels'] = [], { labels, loadedIds }: CustomerSave) {
  if (!labels) return before
  const all = [...labels, ...before.filter(one => !isAmong(loadedIds?.labels, one.labelId))]
  return uniqBy(all, one => String(one.labelId)).map(one => pick(one, ['labelId', 'labelName']))
}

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
  const hasNumber = phone && (nationName || !('nationName' in (market.ownFields ?? {})))
  if (!hasNumber || isCompany(market, before) || !isCompany(market, after)) return {}
  const self = kept<ContactInfo>()({ name, phone, nationCode, nationName })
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
  const isClosed = before.some(one => !one.demandFlag && isSame(one.id, intention?.id))
  if (!intention || isClosed) return [...before]
  const { intentionTruckRef, id, demandFlag, ...rest } = intention
  const entry = kept(before)({
    ...rest,
    id: id || before.find(one => one.demandFlag)?.id,
    demandFlag: demandFlag ? 1 : 0,
    truckRefResps: intentionTruckRef.map(truck => omit(truck, ['canModify'])),
    updateTime: nowText(),
  })
  return [entry, ...before.filter(one => one.id !== entry.id)]
}

/** A solved pain point stays as it is, and none goes away. */
export function withPainPoints(
  before: Customer['painPoints'] = [],
  { customerBlockReqs = [] }: CustomerSave,
) {
  const sent = withKnownIds(before, customerBlockReqs)
  const changed = before.map(one => {
    const change = sent.find(other => isSame(other.id, one.id))
    return change && !one.hasResolved ? kept(before)(change) : one
  })
  return withAdded(changed, sent)
}

/** Whether a form says of a value what the record has. It may show a phone masked, and an empty value as any other. */
export function agrees(sent: unknown, known: unknown): boolean {
  if (isEmpty(sent) || isEmpty(known)) return isEmpty(sent) && isEmpty(known)
  if (typeof sent !== 'object') return isSame(sent, known) || sent === maskMiddle(String(known))
  return Object.entries(sent!).every(([name, value]) =>
    agrees(value, (known as Record<string, unknown>)[name]),
  )
}

/** The entries that a form has added or changed, and the ids of those that it has removed. */
export function changedEntries<T extends object>(
  before: readonly T[] = [],
  sent: readonly T[] | undefined,
  loadedIds: readonly Id[] = [],
  idOf: (entry: T) => Id | undefined = one => (one as Entry).id,
) {
  const changed = sent?.filter(one => {
    const known = before.find(old => isSame(idOf(old), idOf(one)))
    return !known || !agrees(omit(one, notes as (keyof T)[]), known)
  })
  const lacks = (entries: readonly T[], id: Id) => !entries.some(one => isSame(idOf(one), id))
  const removed = sent ? loadedIds.filter(id => lacks(sent, id) && !lacks(before, id)) : []
  return { changed: changed?.length || removed.length ? changed : undefined, removed }
}
