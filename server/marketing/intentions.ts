/*
 * Serves the list of what customers want to buy, one intention at a time, and the correction of
 * its trucks. Intentions are read afresh for each request from two places, the requirements in the
 * customer book and the results of activities, and both are brought into one shape. Each carries
 * its own storeTrucks, which writes back to the place it came from, so the handlers needn't tell
 * the two apart. Every handler that touches an intention starts from seenIntentions, which keeps
 * those the caller may see, and answers go out through intentionRecord, which masks phone numbers
 * where needed.
 */
import { omit } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import type { CustomerIntention, PlannedTruck } from '@/api/customerBook'
import {
  getIntentionInfo,
  getIntentionList,
  getIntentionTruck,
  isQuantity,
  putEditIntention,
  type PurchaseIntention,
} from '@/api/marketing/intention'
import { isSame } from '@/utils/form'
import { maskMiddle } from '@/utils/format'
import { inDays, nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { dueFirst, pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { activities } from '@server/marketing/activities'
import {
  canModify,
  customerToChange,
  isCompany,
  isFoundBy,
  ownerIdOf,
} from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { truckModels } from '@server/marketing/dictionaries'
import { salesMarket } from '@server/marketing/salesCustomers'
import { unitsManagedBy } from '@server/marketing/salesOrganisation'
import { salesVisits } from '@server/marketing/salesVisits'
import { codeOfBuyMonth } from '@server/marketing/visits/flat'

/** What a customer wants to buy, as the book or an activity says. */
interface Intention extends Pick<
  PurchaseIntention,
  'id' | 'createTime' | 'planVisitTime' | 'predictBuyTime' | 'status'
> {
  customer: Stored<Customer>
  trucks: readonly PlannedTruck[]
  /** Where the intention was found out: 'customer', 'visit' or 'activity'. Worked out only when asked for. */
  source(): string
  /** Replaces the trucks in the record from which the intention was read. */
  storeTrucks(trucks: PlannedTruck[]): void
}

const statuses = { waiting: 0, bought: 1, cancelled: 2 }
/**
 * A set flag means waiting, whatever the reason says. Without it, '已购车' counts as bought and any
 * other reason, even a missing one, as cancelled.
 */
const statusOf = ({ demandFlag, demandCloseReason }: CustomerIntention) =>
  demandFlag ? statuses.waiting : demandCloseReason === '已购车' ? statuses.bought : statuses.cancelled

/** A customer's requirements in the book, from his page or a visit. */
function intentionsInBook(customer: Stored<Customer>): Intention[] {
  // The next visit belongs to the customer, so all his requirements share its day. Empty means
  // that none is planned.
  const { nextVisitTime: planVisitTime = '' } = salesMarket.visits.of(customer.id)
  return customer.intentions.map(requirement => {
    // A correction sets updateTime, so it also moves this time forward, and with it the base from
    // which codeOfBuyMonth works out its code.
    const createTime = requirement.updateTime ?? customer.createTime
    return {
      customer,
      id: Number(requirement.id),
      createTime,
      planVisitTime,
      predictBuyTime: codeOfBuyMonth({ createTime }, requirement.predictBuyTime),
      status: statusOf(requirement),
      trucks: requirement.truckRefResps,
      source: () => (isFromVisit(customer, requirement) ? 'visit' : 'customer'),
      storeTrucks(truckRefResps) {
        const changed = { ...requirement, truckRefResps, updateTime: nowText() }
        // The requirement is found by identity and the others are written back as they were read.
        // An Intention must therefore be stored within the request that read it, or it could undo
        // later changes.
        const intentions = customer.intentions.map(one => (one === requirement ? changed : one))
        salesMarket.customers.update(customer.id, { intentions })
      },
    }
  })
}

const isFromVisit = ({ id }: Stored<Customer>, requirement: CustomerIntention) =>
  salesVisits.visits.where('customerId', id).some(one => isSame(one.intention?.id, requirement.id))

/** The intentions found out at activities. They count until the customer is visited again: then the book has them. */
const intentionsFromActivities = (): Intention[] =>
  activities
    .all(one => one.nextVisit === '1')
    .flatMap(({ id: activityId, endTime, planVisitTime = '', activityResults }) =>
      activityResults.flatMap(row => {
        const customer = salesMarket.customers.get(row.customerId)
        // Both times are compared as text. A last visit at "2026-12-16 11:00:00" is after an end
        // at "2026-12-15 16:00", so the row is dropped, while a customer never visited gives an
        // empty text and keeps it. Rows whose customer isn't found are dropped, too.
        if (!customer || (salesMarket.visits.of(customer.id).lastVisitTime ?? '') > endTime) return []
        return {
          customer,
          id: row.id!,
          createTime: endTime,
          planVisitTime,
          predictBuyTime: String(row.predictBuyTime),
          status: statuses.waiting,
          trucks: [row],
          source: () => 'activity',
          storeTrucks([truck]) {
            // The row is itself the planned truck, so the new model and number are laid over it,
            // and its customer and time of purchase stay.
            const changed = activityResults.map(one => (one === row ? { ...row, ...truck } : one))
            activities.update(activityId, { activityResults: changed })
          },
        }
      }),
    )

function seenIntentions({ member }: Call) {
  const managed = unitsManagedBy(member.id)
  // Whoever may change a customer sees him. A manager also sees those of his units, provided they
  // have an owner.
  const isSeen = (one: Customer) =>
    canModify(one, member) || Boolean(ownerIdOf(one) && managed.has(one.unitId!))
  return [
    ...salesMarket.customers.all(one => one.intentions.length > 0 && isSeen(one)).flatMap(intentionsInBook),
    ...intentionsFromActivities().filter(one => isSeen(one.customer)),
  ]
}

function intentionWith(id: string | number, call: Call) {
  const intention = seenIntentions(call).find(one => isSame(one.id, id))
  // An intention that exists but isn't visible to the caller gets the same 404 as an unknown id.
  refuseUnless(intention, '意向不存在', 404)
  return intention
}

/** An intention as the caller may see it: only people who may change the customer see whole phone numbers. */
function intentionRecord(intention: Intention, { member }: Call): PurchaseIntention {
  const { customer, trucks, source } = intention
  const { name, phone, contactInfos } = customer
  // For a company, `name` is the first contact and `orgName` the company. For a person, `name` is
  // his own and `orgName` stays empty.
  const isFirm = isCompany(salesMarket, customer)
  const contact = contactInfos?.at(0)
  // An empty phone also falls through to the first contact's, which ?? wouldn't do.
  const whole = phone || contact?.phone || ''
  const number = canModify(customer, member) ? whole : maskMiddle(whole)
  return {
    ...omit(intention, ['customer', 'trucks', 'source', 'storeTrucks']),
    customerId: customer.id,
    name: isFirm ? (contact?.name ?? '') : name,
    orgName: isFirm ? name : '',
    phone: number,
    wechatNum: number,
    source: source(),
    intentionTruckRefList: trucks.map(({ predictBuyCarId, predictBuyCarName, buyNum }, place) => ({
      id: trucks.length * 100 + place, // new ids after a deletion, so that no truck gets the id of another
      predictBuyCarId: String(predictBuyCarId),
      predictBuyCarName,
      buyNum: Number(buyNum) || null,
    })),
  }
}

/** The days within which the next visit is planned, by the filter's code. */
const daysByTimeType: Record<string, number> = { 1: 7, 2: 15, 3: 30, 4: 90, 5: 183 }

serve(getIntentionList, salesForce, ({ timeType, nameOrPhone, ...page }, call) => {
  // A code that isn't in the table, such as 'all', gives undefined and switches the limit off.
  const days = daysByTimeType[timeType]
  // There is no lower bound, so overdue visits stay in: code 1 on 2026-12-13 keeps every planned
  // day up to 2026-12-20. Intentions without a planned visit pass just when there is no limit. The
  // last argument of isFoundBy is true for callers who see masked numbers, who find a customer by
  // the whole number alone.
  const found = seenIntentions(call).filter(
    ({ customer, planVisitTime }) =>
      (!days || (planVisitTime && planVisitTime <= inDays(days))) &&
      isFoundBy(customer, nameOrPhone, !canModify(customer, call.member)),
  )
  // '9' sorts behind any year that begins with 2, so waiting customers without a planned visit
  // come after those with one. Closed intentions follow, ordered by their time.
  const rows = dueFirst(
    found,
    one => one.status === statuses.waiting,
    one => one.planVisitTime || '9',
    one => one.createTime,
  )
  return pageOf(rows, page, one => intentionRecord(one, call))
})
serve(getIntentionInfo, salesForce, ({ id }, call) => intentionRecord(intentionWith(id, call), call))
serve(getIntentionTruck, salesForce, () =>
  truckModels.map(({ modelCode, modelName }) => ({ modelCode, modelName })),
)
serve(putEditIntention, salesForce, ({ id, intentionTruckRefList }, call) => {
  const { customer, status, storeTrucks } = intentionWith(id, call)
  // Being able to read an intention isn't enough here: a manager gets this far and is refused. It
  // comes before the check of the status, so he hears about his rights first.
  customerToChange(salesMarket, customer.id, call.member)
  refuseUnless(status === statuses.waiting, '该购车意向已关闭')
  const trucks = intentionTruckRefList.map(({ predictBuyCarId, buyNum }) => {
    const model = truckModels.find(one => one.modelCode === predictBuyCarId)
    refuseUnless(model, '请选择意向车型')
    refuseUnless(isQuantity(buyNum), '请输入购车数量')
    // The name comes from the dictionary and not from the request, so it can't disagree with the
    // code.
    return { predictBuyCarId, predictBuyCarName: model.modelName, buyNum: buyNum! }
  })
  // Stored once, after all trucks have passed, so a refusal for one of them leaves the record as
  // it was.
  storeTrucks(trucks)
})
