import { isEqual, omit, pick, pickBy } from 'es-toolkit'
import { priceOf, unanswered } from '@/api/customerBook'
import {
  firstStatusOf,
  isFourZeroZero,
  stepPoints,
  visitStatuses,
  visitTypes,
  type VisitIntention,
  type VisitReport,
  type VisitSave,
} from '@/api/visits'
import { isSame } from '@/utils/form'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { canModify, customerWith } from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import {
  changeCustomer,
  changesOf,
  checkTransport,
  hasTransportData,
} from '@server/marketing/customerBook/saving'
import { visitedCustomer } from './views'
import { isCompleted, isTime, type Visit, type VisitMarket } from './visits'
import { toLocalTime, todayAt, type Zoned } from './zones'

/** The fields from which the next visit is made at the end. After that, an answer can't be changed. */
const nextSteps = [
  'nextVisit',
  'nextVisitType',
  'nextVisitTime',
  'nextVisitGoalList',
  'nextPlanResult',
] as const

/** Whether the visitor has said if there is a next visit. A visit with a customer's voice can end without that. */
const isNextAnswered = ({ nextVisit = unanswered }: Visit) => nextVisit !== unanswered

function reportOf(visit: Visit, save: VisitSave): Partial<VisitReport> {
  const report = omit(save, [
    'id',
    'customerId',
    // The lead stays the one that was checked at the planning, since the end of the visit is noted on it.
    'clueNum',
    'clueName',
    'cluePhone',
    'customerBlockReqs',
    'intention',
    'transport',
    'customerDemandZsyDTO',
    'finishVisit',
    'planVisitTime',
    'planAddress',
    ...stepPoints,
    ...(isCompleted(visit) && isNextAnswered(visit) ? nextSteps : []),
    // Mileage is paid for, so this can't be changed after the departure.
    ...(visit.status > visitStatuses.planned ? (['selfDrive'] as const) : []),
  ])
  const { visitExpenseList, goalList } = save
  for (const { amount } of visitExpenseList ?? [])
    refuseUnless(Number.isFinite(Number(amount)) && Number(amount) >= 0, '费用金额应为不小于0的数字')
  refuseUnless(!goalList || goalList.every(({ goal }) => goal.trim()), '拜访目的不能为空')
  return {
    ...report,
    ...(visitExpenseList && { visitExpenseList: visitExpenseList.map(one => omit(one, ['isAdd'])) }),
  }
}

/** The places and times that a save changes: the planned day, and the place of the present step. */
export function pointsOf(market: VisitMarket, visit: Visit, save: VisitSave): Partial<Visit> {
  const name = stepPoints[visit.status]
  const actTime = toLocalTime(visit, save.planVisitTime ?? save.planAddress?.actTime)
  const mayMove = visit.status < visitStatuses.started || visit.status === firstStatusOf(visit.visitType)
  const moves = mayMove && !isFourZeroZero(visit) && actTime && actTime !== visit.planAddress?.actTime
  if (moves) refusePast('拜访日期', actTime, visit)
  return {
    ...(moves && { planAddress: { ...visit.planAddress, actTime } }),
    ...(name && save[name] && { [name]: { ...save[name], datum: market.rules.datumOf(visit) } }),
  }
}

export const isPlannable = (visit: Zoned, time: string | undefined) => isTime(time) && time >= todayAt(visit)

/** Refuses a past day. The message names today's date, since a phone in another time zone may show the day before. */
export const refusePast = (label: string, time: string | undefined, visit: Zoned = {}) =>
  refuseUnless(isPlannable(visit, time), `${label}不能早于今天（${todayAt(visit)}）`)

/** The customer of a visit. Only a cold visit can still get one, and only once. */
function customerIdOf({ book }: VisitMarket, visit: Visit, save: VisitSave) {
  const customerId = save.customerId ? customerWith(book, save.customerId).id : visit.customerId
  const canGetOne = visit.visitType === visitTypes.cold && !visit.customerId
  refuseUnless(canGetOne || customerId === visit.customerId, '保存后不能再更换客户')
  return customerId
}

const requirementOf = (intention: VisitIntention) => ({
  ...pick(intention, ['id', 'predictBuyTime', 'demandFlag', 'demandCloseReason']),
  intentionTruckRef: intention.intentionTruckRef.map(({ predictBuyCarId, predictBuyCarName, buyNum }) => ({
    predictBuyCarId,
    predictBuyCarName,
    buyNum: Number(buyNum),
  })),
})

/** The requirement that a save states, if any. */
function statedRequirement({ buyWill = unanswered, intention }: VisitSave) {
  if (!intention || !(buyWill === 1 || (buyWill === unanswered && intention.id))) return
  const requirement = requirementOf(intention)
  for (const { buyNum } of requirement.intentionTruckRef)
    refuseUnless(Number.isInteger(buyNum) && buyNum > 0, '需求台数应为大于0的整数')
  refuseUnless(requirement.predictBuyTime, '请选择购车时间')
  return requirement
}

/**
 * The transport data to save. The page of a cold visit doesn't know its customer's, so fields that it leaves empty keep
 * their values.
 */
function transportOf(visit: Visit, { transport: known }: Customer, { transport, customerId }: VisitSave) {
  if (!transport || isSame(customerId, visit.customerId)) return transport
  return {
    ...transport,
    ...known,
    ...pickBy(transport, (value, field) => hasTransportData({ [field]: value })),
  }
}

/** Stores the visit's findings in the customer's record, if the member may change it. Returns the visit's own copy. */
function saveNeeds(
  market: VisitMarket,
  visit: Visit,
  customerId: number | undefined,
  save: VisitSave,
  member: Stored<Member>,
) {
  const { book } = market
  const { intention, transport, customerBlockReqs } = save
  const stated = statedRequirement(save)
  checkTransport(transport)
  const customer = book.customers.get(customerId)
  if (!customer || !canModify(customer, member))
    return { intention, transport, customerBlockList: customerBlockReqs }

  const known = visitedCustomer(market, customer, member, intention).needs.intention
  const isNews = stated && !(stated.id && known && isEqual(stated, requirementOf(known)))
  const changes = changesOf(book, customer, {
    name: customer.name,
    customerCate: customer.customerCate,
    customerBlockReqs,
    intention: isNews ? stated : null,
    transport: transportOf(visit, customer, save),
  })
  changeCustomer(book, customer, changes)
  const { needs } = visitedCustomer(market, customerWith(book, customerId), member, intention)
  return { ...needs, intention: stated ? needs.intention : intention }
}

/**
 * The fields of the wanted premises that are stored with the visit: those that differ from the customer's record. The
 * others are read from there.
 */
function ownDemand(
  { book }: VisitMarket,
  visit: Visit,
  customerId: number | undefined,
  { customerDemandZsyDTO: sent }: VisitSave,
) {
  if (!customerId || !sent) return
  const known = isCompleted(visit) ? {} : book.customers.get(customerId)?.customerDemandZsyDTO
  const isOther = !isEqual(priceOf(sent), priceOf(known))
  const own = pickBy(sent, (value, field) => value !== known?.[field])
  return { customerDemandZsyDTO: { ...own, ...(isOther && priceOf(sent)) } }
}

export function saveVisit(
  market: VisitMarket,
  visit: Stored<Visit>,
  save: VisitSave,
  member: Stored<Member>,
) {
  const customerId = customerIdOf(market, visit, save)
  const hasStarted = visit.status >= visitStatuses.started
  const saved = market.visits.update(visit.id, {
    ...reportOf(visit, save),
    ...pointsOf(market, visit, save),
    ...(hasStarted && saveNeeds(market, visit, customerId, save, member)),
    ...(hasStarted && ownDemand(market, visit, customerId, save)),
    customerId,
  })
  market.rules.checkSave(saved)
  if (isCompleted(saved)) {
    market.rules.checkEnd(saved)
    market.rules.afterCorrection(saved, visit)
  }
  return saved
}
