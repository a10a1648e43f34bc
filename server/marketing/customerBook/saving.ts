import { omit, pick, pickBy, uniqBy } from 'es-toolkit'
import type { CustomerFields, CustomerIntention, CustomerSave, Id } from '@/api/customerBook'
import { nowText } from '@server/core/clock'
import { newId, type Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { Refusal } from '@server/core/refusal'
import { unitOf } from '@server/marketing/salesOrganisation'
import { canModify, isSame, type Customer, type Market } from './customers'
import { salesMember } from './rights'

/** What a form may set. The category, the people and the state change by approvals alone. */
const fields = [
  'name',
  'phone',
  'companyId',
  'orgNature',
  'orgTrade',
  'orgSale',
  'orgBuyNum',
  'onlineMarket',
  'level',
  'sceneType',
  'sceneName',
  'source',
  'type',
  'classification',
  'customerProperty',
  'electricityStock',
  'province',
  'provinceName',
  'city',
  'cityName',
  'area',
  'areaName',
  'address',
  'fullAddress',
  'crmNo',
  'remark',
  'labels',
  'transport',
  'demandFlag',
  'noDemandReason',
  'noDemandReasonCode',
] as const satisfies (keyof CustomerFields)[]

/** Only what the request has: a form without a field leaves it as it is. */
const fieldsOf = (save: CustomerSave): Partial<CustomerFields> => ({
  ...pickBy(pick(save, fields), value => value !== undefined),
  ...(save.labels && { labels: save.labels.map(one => pick(one, ['labelId', 'labelName'])) }),
})

interface Entry {
  id?: Id
}

/** What pages note on an entry, or follows from its place. */
const notes = ['canModify', 'isAdd', 'customerId', 'bizId']

/** An entry as it is kept, under the id that the record has for it. */
const kept =
  <T extends Entry>(before: readonly T[] = []) =>
  (entry: T) =>
    ({
      ...omit(entry, notes as (keyof T)[]),
      id: before.find(one => isSame(one.id, entry.id))?.id ?? newId(),
    }) as unknown as T

/** The record's entries, with those of the request that it lacks. */
const withAdded = <T extends Entry>(before: readonly T[] = [], sent: readonly T[] = []) => [
  ...before,
  ...sent.filter(one => !before.some(other => isSame(other.id, one.id))).map(kept<T>()),
]

/**
 * A customer has one open requirement at most: the one that is sent takes its place, or closes it. A closed one
 * never opens again.
 */
function withIntention(before: readonly CustomerIntention[], { intention }: CustomerSave) {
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
const withPainPoints = (before: Customer['painPoints'], { customerBlockReqs = [] }: CustomerSave) =>
  withAdded(
    before.map(one => {
      const change = customerBlockReqs.find(other => isSame(other.id, one.id))
      return change && !one.hasResolved ? kept(before)(change) : one
    }),
    customerBlockReqs,
  )

/** Links fleets to their scene customer, as far as the member may change the fleets. */
function linkTeams(
  { customers }: Market,
  sceneCustomerId: number,
  teams: CustomerSave['carTeamReqs'],
  member: Stored<Member>,
) {
  if (!teams) return
  const linkOf = (fleetId: number) => teams.find(one => isSame(one.customerId, fleetId))
  const concerned = customers.all(
    one =>
      isSame(one.customerCate, 2) &&
      canModify(one, member) &&
      Boolean(isSame(one.sceneCustomerId, sceneCustomerId) || linkOf(one.id)),
  )
  for (const { id } of concerned) {
    const link = linkOf(id)
    customers.update(id, {
      sceneCustomerId: link ? sceneCustomerId : null,
      carTeamNature: link?.carTeamNature ?? null,
    })
  }
}

/** The scene customer of a fleet or a person. What kind of fleet it is there, the scene customer says. */
const sceneOf = (before: Partial<Customer>, { sceneCustomerId, carTeamNature }: CustomerSave) =>
  sceneCustomerId === undefined || isSame(before.sceneCustomerId, sceneCustomerId)
    ? {}
    : { sceneCustomerId, carTeamNature }

export function createCustomer(market: Market, save: CustomerSave, member: Stored<Member>) {
  const { id: accountId } = salesMember(member.id)
  if (!save.name?.trim()) throw new Refusal('请输入客户名称')
  const customer = market.customers.insert({
    ...fieldsOf(save),
    ...sceneOf({}, save),
    name: save.name.trim(),
    customerCate: String(save.customerCate),
    accountId,
    customerStatus: 2,
    assistantIds: [],
    unitId: unitOf(accountId)?.id,
    createTime: nowText(),
    contactInfos: save.contactInfos?.map(kept()),
    customerCars: save.customerCars?.map(kept()),
    intentions: withIntention([], save),
    painPoints: withPainPoints([], save),
    visits: [],
    isPlanCustomer: 0,
  })
  linkTeams(market, customer.id, save.carTeamReqs, member)
  return { id: customer.id }
}

export function changeCustomer(
  market: Market,
  before: Stored<Customer>,
  save: CustomerSave,
  member: Stored<Member>,
) {
  const { contactInfos, customerCars } = before
  market.customers.update(before.id, {
    ...fieldsOf(save),
    ...sceneOf(before, save),
    contactInfos: save.contactInfos?.map(kept(contactInfos)) ?? contactInfos,
    customerCars: save.customerCars?.map(kept(customerCars)) ?? customerCars,
    intentions: withIntention(before.intentions, save),
    painPoints: withPainPoints(before.painPoints, save),
  })
  linkTeams(market, before.id, save.carTeamReqs, member)
  return { id: before.id }
}

/** Whoever may read a customer, but not change it, can add contacts and the own fleets. */
export function addToCustomer(
  market: Market,
  before: Stored<Customer>,
  save: CustomerSave,
  member: Stored<Member>,
) {
  const contactInfos = withAdded(before.contactInfos, save.contactInfos)
  market.customers.update(before.id, { contactInfos })
  linkTeams(market, before.id, save.carTeamReqs, member)
  return { id: before.id }
}

/** Puts all that a duplicate has into the other customer, and removes it. */
export function absorb({ customers, locations, deals }: Market, intoId: number, from: Stored<Customer>) {
  const into = customers.get(intoId)!
  const isBuying = into.intentions.some(one => one.demandFlag)
  const latest = [into.lastVisitTime, from.lastVisitTime].filter(Boolean).sort().at(-1)
  customers.update(intoId, {
    contactInfos: uniqBy([...(into.contactInfos ?? []), ...(from.contactInfos ?? [])], one => one.phone),
    labels: uniqBy([...(into.labels ?? []), ...(from.labels ?? [])], one => String(one.labelId)),
    customerCars: [...(into.customerCars ?? []), ...(from.customerCars ?? [])],
    intentions: [
      ...into.intentions,
      ...from.intentions.map(one =>
        isBuying && one.demandFlag ? { ...one, demandFlag: 0 as const, demandCloseReason: '客户合并' } : one,
      ),
    ],
    painPoints: [...into.painPoints, ...from.painPoints],
    visits: [...into.visits, ...from.visits].sort((a, b) => b.endVisitTime.localeCompare(a.endVisitTime)),
    assistantIds: [...new Set([...into.assistantIds, ...from.assistantIds])].filter(
      id => id !== into.accountId,
    ),
    lastVisitTime: latest,
  })
  for (const { id } of locations.all(one => one.customerId === from.id))
    locations.update(id, { customerId: intoId })
  deals.move(from.id, intoId)
  customers.remove(from.id)
}
