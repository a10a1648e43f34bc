import { difference, omit, orderBy, pick, pickBy, union, uniqBy } from 'es-toolkit'
import { priceOf, type CustomerFields, type CustomerSave, type PropertyDemand } from '@/api/customerBook'
import { isNotEmpty, isSame } from '@/utils/form'
import { addressFields } from '@/utils/regions'
import type { Stored } from '@server/core/database'
import { isAlike, joinedContacts } from './entries'
import type { Customer, Market } from './market'
import { demandOf, hasTransportData, savedFields } from './saving'

const wholePlace = [...addressFields, 'fullAddress'] as const
/** Fields that make sense only together. */
const groups: (keyof CustomerFields)[][] = [
  [...wholePlace],
  ['sceneType', 'sceneName', 'sceneCustomerId', 'carTeamNature'],
  ['orgTrade', 'orgSale', 'orgBuyNum', 'level'],
]
/** Fields that belong to the name or the requirements, and aren't taken over alone. */
const dependent: (keyof CustomerFields)[] = [
  'name',
  'companyId',
  'crmNo',
  'demandFlag',
  'noDemandReason',
  'noDemandReasonCode',
]

/** The fields of the duplicate that are empty in the other customer. */
function gapsOf(market: Market, into: Customer, from: Customer): Partial<CustomerFields> {
  const alone = difference(savedFields(market), [...dependent, ...groups.flat()])
  const says = (field: keyof CustomerFields) =>
    field === 'transport' ? hasTransportData(into.transport) : isNotEmpty(into[field])
  const empty = [...groups, ...alone.map(field => [field])].filter(group => !group.some(says))
  return pick(from, empty.flat())
}

/** Joins two demands for premises. The filled fields of `said` win, and a price keeps its unit. */
export const joinedDemand = (known?: PropertyDemand, said: PropertyDemand = {}): PropertyDemand => ({
  ...known,
  ...pickBy(said, isNotEmpty),
  ...priceOf(isNotEmpty(said.demandPrice) ? said : known),
})

const isFilled = (value: unknown) => isNotEmpty(value) && !(Array.isArray(value) && !value.length)

const joinedLists = (one: Partial<CustomerFields>, other: Partial<CustomerFields>) => ({
  contactInfos: joinedContacts(one, other),
  labels: uniqBy([...(one.labels ?? []), ...(other.labels ?? [])], label => String(label.labelId)),
  customerCars: [...(one.customerCars ?? []), ...(other.customerCars ?? [])],
})

/**
 * Joins a new form with an older customer. Fields left empty keep their values. An address is taken whole or not at
 * all.
 */
export function joinedForm(known: Customer, save: CustomerSave) {
  const others = omit(save, ['transport', 'demandFlag', ...wholePlace])
  const isElsewhere = addressFields.some(field => isFilled(save[field]) && !isSame(save[field], known[field]))
  const lists = joinedLists(known, save)
  return {
    ...pickBy(others, isFilled),
    ...(isElsewhere && pick(save, wholePlace)),
    ...lists,
    customerCate: known.customerCate,
    contactInfos: lists.contactInfos.map(one => ({
      ...one,
      ...pickBy(save.contactInfos?.find(said => isAlike(said, one)) ?? {}, isFilled),
    })),
    customerDemandZsyDTO: joinedDemand(known.customerDemandZsyDTO, save.customerDemandZsyDTO),
  } as CustomerSave
}

/** Merges a duplicate into the other customer, and removes it. Its id leads to the other from now on. */
export function mergeInto(market: Market, intoId: number, from: Stored<Customer>) {
  const { customers, locations, deals, onMerge } = market
  const into = customers.get(intoId)!
  const isBuying = into.intentions.some(one => one.demandFlag)
  const givenUp = from.intentions.map(one =>
    isBuying && one.demandFlag ? { ...one, demandFlag: 0 as const, demandCloseReason: '客户合并' } : one,
  )
  customers.update(intoId, {
    ...gapsOf(market, into, from),
    mergedIds: [...(into.mergedIds ?? []), from.id, ...(from.mergedIds ?? [])],
    ...joinedLists(into, from),
    decisionMakers: uniqBy(
      [into, from].flatMap(one => one.decisionMakers ?? []),
      one => [one.role, one.name, one.phone].join(),
    ),
    // The open requirement stands first, as after any save.
    intentions: orderBy([...into.intentions, ...givenUp], ['demandFlag', 'updateTime'], ['desc', 'desc']),
    painPoints: [...into.painPoints, ...from.painPoints],
    assistantIds: union(into.assistantIds, from.assistantIds).filter(id => id !== into.accountId),
    visitorIds: union(into.visitorIds ?? [], from.visitorIds ?? []),
  })
  customers.update(intoId, demandOf(customers.get(intoId)!))
  for (const { id } of locations.where('customerId', from.id)) locations.update(id, { customerId: intoId })
  deals.move(from.id, intoId)
  for (const move of onMerge) move(from.id, intoId)
  customers.remove(from.id)
}
