import { omit } from 'es-toolkit'
import type { CustomerFields, CustomerIntention, CustomerSave, Id } from '@/api/customerBook'
import { nowText } from '../../core/clock'
import { newId, type Stored } from '../../core/database'
import type { Member } from '../../core/people'
import { Refusal } from '../../core/refusal'
import { serve } from '../../core/serve'
import { unitOf } from '../salesOrganisation'
import { canModify, isSame, readable, type Customer, type Market } from './customers'
import { salesMember } from './rights'
import { recordOf } from './views'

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
  'noDemandReason',
  'noDemandReasonCode',
] as const satisfies (keyof CustomerFields)[]

/** Only what the request has: a form without a field leaves it as it is. */
const fieldsOf = (save: CustomerSave): Partial<CustomerFields> =>
  Object.fromEntries(fields.filter(field => save[field] !== undefined).map(field => [field, save[field]]))

interface Entry {
  id?: Id
}

/** Entries as they are kept: each with an id, and without what pages note on them. */
const kept = <T extends Entry>(entry: T) =>
  ({
    ...omit(entry as Entry & Record<string, unknown>, ['canModify', 'isAdd']),
    id: Number(entry.id) || newId(),
  }) as T

/** The entries that the request has and the record lacks. */
const added = <T extends Entry>(before: readonly T[] = [], sent: readonly T[] = []) =>
  sent.filter(one => !one.id || !before.some(other => isSame(other.id, one.id)))

const listsOf = (save: CustomerSave) => ({
  contactInfos: save.contactInfos?.map(kept),
  customerCars: save.customerCars?.map(kept),
})

/** At most one requirement is open; the one sent takes its place, or closes it. */
function withIntention(before: readonly CustomerIntention[], save: CustomerSave): CustomerIntention[] {
  if (!save.intention) return [...before]
  const { intentionTruckRef, demandFlag, ...intention } = save.intention
  const entry = kept({
    ...intention,
    demandFlag: demandFlag ? 1 : 0,
    truckRefResps: intentionTruckRef.map(truck => omit(truck, ['canModify'])),
    updateTime: nowText(),
  } as CustomerIntention)
  return [entry, ...before.filter(one => one.id !== entry.id)]
}

/** A solved pain point stays as it is, and no saved one goes away. */
function withPainPoints(before: Customer['painPoints'], sent: CustomerSave['customerBlockReqs'] = []) {
  const changed = before.map(one => {
    const change = sent.find(other => isSame(other.id, one.id))
    return change && !one.hasResolved ? kept({ ...one, ...change }) : one
  })
  return [...changed, ...added(before, sent).map(kept)]
}

export function serveSaves(market: Market) {
  const { api, customers } = market

  /** Links fleets to their scene customer, as far as the member may change them. */
  function linkTeams(sceneCustomerId: number, teams: CustomerSave['carTeamReqs'], member: Stored<Member>) {
    if (!teams) return
    const linked = customers.all(one => isSame(one.sceneCustomerId, sceneCustomerId))
    for (const fleet of linked)
      if (
        isSame(fleet.customerCate, 2) &&
        canModify(fleet, member) &&
        !teams.some(one => isSame(one.customerId, fleet.id))
      )
        customers.update(fleet.id, { sceneCustomerId: null, carTeamNature: null })
    for (const { customerId, carTeamNature } of teams) {
      const fleet = customers.get(customerId)
      if (fleet && canModify(fleet, member) && isSame(fleet.customerCate, 2))
        customers.update(fleet.id, { sceneCustomerId, carTeamNature })
    }
  }

  /** The scene customer of a fleet or a person. The kind of the link is the scene customer's to say. */
  function sceneOf(before: Partial<Customer>, { sceneCustomerId, carTeamNature }: CustomerSave) {
    if (sceneCustomerId === undefined || isSame(before.sceneCustomerId, sceneCustomerId)) return {}
    return { sceneCustomerId, carTeamNature }
  }

  function create(save: CustomerSave, member: Stored<Member>) {
    const owner = salesMember(member.id)
    const name = save.name?.trim()
    if (!name) throw new Refusal('请输入客户名称')
    const customer = customers.insert({
      ...fieldsOf(save),
      ...listsOf(save),
      ...sceneOf({}, save),
      name,
      customerCate: String(save.customerCate),
      accountId: owner.id,
      customerStatus: 2,
      assistantIds: [],
      unitId: unitOf(owner.id)?.id,
      createTime: nowText(),
      intentions: withIntention([], save),
      painPoints: withPainPoints([], save.customerBlockReqs),
      visits: [],
      deals: {},
      isPlanCustomer: 0,
    })
    linkTeams(customer.id, save.carTeamReqs, member)
    return customer
  }

  function change(customer: Stored<Customer>, save: CustomerSave, member: Stored<Member>) {
    const { demandFlag } = save
    customers.update(customer.id, {
      ...fieldsOf(save),
      ...Object.fromEntries(Object.entries(listsOf(save)).filter(([, list]) => list)),
      ...sceneOf(customer, save),
      ...(demandFlag !== undefined && { demandFlag }),
      intentions: withIntention(customer.intentions, save),
      painPoints: withPainPoints(customer.painPoints, save.customerBlockReqs),
    })
    linkTeams(customer.id, save.carTeamReqs, member)
    return { id: customer.id }
  }

  /** Whoever may read a customer, but not change it, can add contacts and the own fleets. */
  function addTo(customer: Stored<Customer>, save: CustomerSave, member: Stored<Member>) {
    const contactInfos = [
      ...(customer.contactInfos ?? []),
      ...added(customer.contactInfos, save.contactInfos).map(kept),
    ]
    customers.update(customer.id, { contactInfos })
    linkTeams(customer.id, save.carTeamReqs, member)
    return { id: customer.id }
  }

  serve(api.companyDetail)(({ id }, { member }) => recordOf(market, readable(market, id, member), member))

  serve(api.customerStatistic)(({ id }, { member }) => {
    const { visits, intentions, deals } = readable(market, id, member)
    return {
      data: {
        visitNum: visits.length,
        intentionNum: intentions.length,
        orderNum: deals.customerResps?.length ?? 0,
      },
    }
  })

  serve(api.addCustomer)((save, { member }) => ({ id: create(save, member).id }))

  serve(api.editCustomer)((save, { member }) => {
    const customer = readable(market, save.id, member)
    return canModify(customer, member) ? change(customer, save, member) : addTo(customer, save, member)
  })
}
