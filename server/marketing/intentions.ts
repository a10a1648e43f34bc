import { orderBy, partition } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { customerStatuses, type CustomerIntention } from '@/api/customerBook'
import {
  getIntentionInfo,
  getIntentionList,
  getIntentionTruck,
  isQuantity,
  putEditIntention,
  type PurchaseIntention,
} from '@/api/marketing/intention'
import { maskMiddle } from '@/utils/format'
import { inDays, nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { canModify, isSame, isSought, type Customer } from '@server/marketing/customerBook/customers'
import { truckModels } from '@server/marketing/dictionaries'
import { salesMarket } from '@server/marketing/salesCustomers'
import { unitsManagedBy } from '@server/marketing/salesOrganisation'
import { salesVisits } from '@server/marketing/salesVisits'
import { buyTimeCode } from '@server/marketing/visits/flat'

/** What a customer wants to buy. The customer book has it from his page or from a visit. */
interface Intention {
  customer: Stored<Customer>
  wish: CustomerIntention
  /** The day of his next visit. */
  planVisitTime: string
}

const statuses = { waiting: 0, bought: 1, cancelled: 2 }
const statusOf = ({ demandFlag, demandCloseReason }: CustomerIntention) =>
  demandFlag ? statuses.waiting : demandCloseReason === '已购车' ? statuses.bought : statuses.cancelled

function readable({ member }: Call): Intention[] {
  const managed = unitsManagedBy(member.id)
  return salesMarket.customers
    .all(
      one =>
        one.intentions.length > 0 &&
        one.customerStatus === customerStatuses.owned &&
        (one.accountId === member.id || managed.has(one.unitId!)),
    )
    .flatMap(customer => {
      const planVisitTime = salesMarket.visits.of(customer.id).nextVisitTime ?? ''
      return customer.intentions.map(wish => ({ customer, wish, planVisitTime }))
    })
}

function intentionWith(id: string | number, call: Call) {
  const intention = readable(call).find(({ wish }) => isSame(wish.id, id))
  if (!intention) throw new Refusal('意向不存在', 404, 404)
  return intention
}

const isFromVisit = ({ customer, wish }: Intention) =>
  salesVisits.visits.where('customerId', customer.id).some(one => isSame(one.intention?.id, wish.id))

/** Whoever can't change the customer gets no whole phone number. */
function shown(intention: Intention, { member }: Call): PurchaseIntention {
  const { customer, wish, planVisitTime } = intention
  const { name, phone, companyId, contactInfos } = customer
  const contact = contactInfos?.at(0)
  const whole = phone || contact?.phone || ''
  const number = canModify(customer, member) ? whole : maskMiddle(whole)
  const createTime = wish.updateTime ?? customer.createTime
  return {
    id: Number(wish.id),
    customerId: customer.id,
    name: companyId ? (contact?.name ?? '') : name,
    orgName: companyId ? name : '',
    phone: number,
    wechatNum: number,
    createTime,
    planVisitTime,
    predictBuyTime: buyTimeCode({ createTime }, wish.predictBuyTime),
    status: statusOf(wish),
    source: isFromVisit(intention) ? 'visit' : 'customer',
    intentionTruckRefList: wish.truckRefResps.map(
      ({ predictBuyCarId, predictBuyCarName, buyNum }, place) => ({
        id: place + 1,
        predictBuyCarId: String(predictBuyCarId),
        predictBuyCarName,
        buyNum: Number(buyNum) || null,
      }),
    ),
  }
}

const daysByTimeType: Record<string, number> = { 1: 7, 2: 15, 3: 30, 4: 90, 5: 183 }

serve(getIntentionList, salesForce, ({ timeType, nameOrPhone, ...page }, call) => {
  const days = daysByTimeType[timeType]
  const found = readable(call).filter(
    ({ customer, planVisitTime }) =>
      (!days || (planVisitTime && planVisitTime <= inDays(days))) &&
      isSought(customer, nameOrPhone, !canModify(customer, call.member)),
  )
  // Who still waits for a visit stands first, the nearest at the top. What is over follows, the latest first.
  const [open, over] = partition(found, ({ wish }) => Boolean(wish.demandFlag))
  const rows = [
    ...orderBy(open, [one => one.planVisitTime || '9'], ['asc']),
    ...orderBy(over, [one => one.wish.updateTime ?? ''], ['desc']),
  ]
  return pageOf(rows, page, one => shown(one, call))
})
serve(getIntentionInfo, salesForce, ({ id }, call) => shown(intentionWith(id, call), call))
serve(getIntentionTruck, salesForce, () =>
  truckModels.map(({ modelCode, modelName }) => ({ modelCode, modelName })),
)
serve(putEditIntention, salesForce, ({ id, intentionTruckRefList }, call) => {
  const { customer, wish } = intentionWith(id, call)
  refuseUnless(wish.demandFlag, '该购车意向已关闭')
  const truckRefResps = intentionTruckRefList.map(({ predictBuyCarId, buyNum }) => {
    const model = truckModels.find(one => one.modelCode === predictBuyCarId)
    refuseUnless(model, '请选择意向车型')
    refuseUnless(isQuantity(buyNum), '请输入购车数量')
    return { predictBuyCarId, predictBuyCarName: model.modelName, buyNum: buyNum! }
  })
  const changed = { ...wish, truckRefResps, updateTime: nowText() }
  salesMarket.customers.update(customer.id, {
    intentions: customer.intentions.map(one => (one === wish ? changed : one)),
  })
})
