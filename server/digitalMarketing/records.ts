import { storeManagers } from '@/api/audience'
import { clueChecks, stages, type Intention, type Registration } from '@/api/digitalMarketing/leads'
import { now } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, type Call } from '@server/core/serve'
import { calledByOthers, isCalledInRegion } from '@server/marketing/leads/leads'
import { demoLeads } from './demoLeads'
import { atStage, blankLead, callingDay, movedTo, withNextOwner, stateOf, type Lead } from './lead'
import { consultantsOf, storeOf, storeServing, storeWithId, type Store } from './stores'

export const leads = collection<Lead>('storeLeads', demoLeads)

export const ownLeads = visible(leads, '线索', (lead, { member }) => lead.ownerId === member.id)

/** Whether the managers of the store see the lead, and have its to-dos. */
export const isManagedIn = ({ id }: Store, lead: Lead) => lead.storeId === id

/** Tells which leads the caller may see: a consultant his own, and a manager those of his store. */
export function mayReach(call: Call): (lead: Lead) => boolean {
  if (!isIn(storeManagers, call)) return lead => lead.ownerId === call.member.id
  const store = storeOf(call)
  return lead => isManagedIn(store, lead)
}
export const reachableLeads = (call: Call) => visible(leads, '线索', mayReach(call))(call)

/** The lead of a call. Its former owner may still record a call that he has just made. */
export function calledLead(id: string, call: Call) {
  const known = leads.get(id)
  return known?.formerIds?.includes(call.member.id) ? known : reachableLeads(call).need(id)
}

export function checkManager(call: Call) {
  refuseUnless(isIn(storeManagers, call), '您没有该操作的权限', 403)
}

/** Why nobody works on a lead, by its state. */
const hindrances: Record<string, string> = {
  wait: '线索尚未分配',
  overdue: '线索已逾期，请等待重新分配',
  failed: '线索已暂败，请先激活',
}

export function leadInWork(id: string, call: Call) {
  const lead = reachableLeads(call).need(id)
  const hindrance = hindrances[stateOf(lead)]
  refuseUnless(!hindrance, hindrance)
  return lead
}

const leadsOf = (phone: string) => leads.where('phone', phone)
const isCalledInStore = (phone: string) => leadsOf(phone).some(lead => lead.stage < stages.won)

/**
 * Whether a store or a region already calls this buyer. Then the others leave him alone. After a purchase, or when he
 * was given up, he can be added again.
 */
export const hasLead = (phone: string) => isCalledInStore(phone) || isCalledInRegion(phone)
calledByOthers.push(isCalledInStore)

/** Adds a lead that waits at its store. */
export function addLead(
  lead: Pick<Lead, 'name' | 'phone' | 'channel' | 'storeId'> & { place: Registration } & Partial<Lead>,
) {
  refuseWrong(clueChecks(lead))
  refuseUnless(!hasLead(lead.phone), '线索已存在 不可录入')
  return leads.insert({ ...blankLead(), ...lead, name: lead.name.trim() })
}

/** What changes about a failed lead that somebody takes up. A buyer whom a region calls by now is refused. */
function revived({ name, phone, intention }: Lead): Partial<Lead> {
  refuseUnless(!isCalledInRegion(phone), `客户${name}已由区域销售跟进`)
  return {
    stageBefore: undefined,
    intention: { ...intention, intentionLevel: 'LEVEL_0', failReason: undefined },
  }
}

/** What changes about a failed lead that goes on at its former stage, with a call today. */
export const activated = (lead: Lead): Partial<Lead> => ({
  ...revived(lead),
  ...atStage(lead, lead.stageBefore!),
  nextCall: callingDay(),
})

/**
 * Takes up the failed lead of a buyer who comes back, with his present wishes. It goes to another store if that serves
 * his present place. Returns the lead, if there was one.
 */
export function takeUpAgain(
  phone: string,
  text: string,
  { name, place, intentionCarType }: Partial<Pick<Lead, 'name' | 'place'> & Intention> = {},
) {
  const lead = leadsOf(phone).find(one => one.stage === stages.failed)
  if (!lead || isCalledInRegion(phone)) return
  const store = storeServing(place?.registrationCity)
  const again = activated(lead)
  return leads.update(lead.id, {
    ...again,
    ...(name && { name }),
    ...(place && { place }),
    ...(intentionCarType && { intention: { ...again.intention, intentionCarType } }),
    ...(place && store && store.id !== lead.storeId && movedTo(lead, store.id, place)),
    notes: [...lead.notes, { at: now(), text }],
  })
}

/** Gives a lead to an owner, who is to call today. A waiting or failed lead begins anew, any other keeps its stage. */
export function assign(lead: Stored<Lead>, ownerId: number) {
  refuseUnless(
    consultantsOf(storeWithId(lead.storeId)).some(one => one.id === ownerId),
    '线索只能分配给所在门店的人员',
  )
  const hasFailed = lead.stage === stages.failed
  leads.update(lead.id, {
    ...withNextOwner(lead, ownerId),
    assigned: now(),
    nextCall: callingDay(),
    ...(hasFailed && revived(lead)),
    ...((hasFailed || lead.stage === stages.waiting) && {
      ...atStage(lead, stages.assigned),
      skipped: '',
      answers: {},
    }),
  })
}
