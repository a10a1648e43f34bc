import dayjs from 'dayjs'
import { partition, range, sortBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { customerStatuses } from '@/api/customerBook'
import {
  getIntentionInfo,
  getIntentionList,
  getIntentionTruck,
  isQuantity,
  putEditIntention,
  type PurchaseIntention,
} from '@/api/marketing/intention'
import { maskMiddle } from '@/utils/format'
import { inDays, now, timeAgo } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import type { Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { canModify, followMerges, isSought } from '@server/marketing/customerBook/customers'
import { truckModels } from '@server/marketing/dictionaries'
import { salesMarket } from '@server/marketing/salesCustomers'
import { unitsManagedBy } from '@server/marketing/salesOrganisation'

type Intention = Omit<PurchaseIntention, 'id' | 'name' | 'orgName' | 'phone' | 'wechatNum'>

export const purchaseIntentions = collection<Intention>('purchaseIntentions', () =>
  salesMarket.customers
    .all(one => one.customerStatus === customerStatuses.owned)
    .filter((_, index) => index % 2 === 0)
    .map(({ id, createTime }, index) => ({
      customerId: id,
      // None is older than the time within which he wants to buy.
      createTime: [createTime, timeAgo(1 + (index % 28), 'day')].sort()[1],
      planVisitTime: dayjs(now())
        .add([2, 5, 12, 25, 70, 150][index % 6], 'day')
        .format('YYYY-MM-DD 10:00:00'),
      predictBuyTime: String(1 + (index % 4)),
      status: [0, 0, 0, 1, 2][index % 5],
      source: ['visit', 'customer', 'activity'][index % 3],
      intentionTruckRefList: range(1 + (index % 2)).map(nth => {
        const { modelCode, modelName } = truckModels[(index + nth) % truckModels.length]
        return {
          id: nth + 1,
          predictBuyCarId: modelCode,
          predictBuyCarName: modelName,
          buyNum: 2 + ((index + nth) % 7),
        }
      }),
    })),
)

followMerges(salesMarket, purchaseIntentions)

const readable = visible(purchaseIntentions, '意向', ({ customerId }, { member }) => {
  const customer = salesMarket.customers.get(customerId)
  return Boolean(
    customer && (customer.accountId === member.id || unitsManagedBy(member.id).has(customer.unitId!)),
  )
})

const customerOf = ({ customerId }: Pick<Intention, 'customerId'>) => salesMarket.customers.get(customerId)!

/** Whoever can't change the customer gets no whole phone number. */
function shown(intention: Stored<Intention>, member: Stored<Member>): PurchaseIntention {
  const customer = customerOf(intention)
  const { name, phone, companyId, contactInfos } = customer
  const contact = contactInfos?.at(0)
  const whole = phone || contact?.phone || ''
  const number = canModify(customer, member) ? whole : maskMiddle(whole)
  return {
    ...intention,
    name: companyId ? (contact?.name ?? '') : name,
    orgName: companyId ? name : '',
    phone: number,
    wechatNum: number,
  }
}

const daysByTimeType: Record<string, number> = { 1: 7, 2: 15, 3: 30, 4: 90, 5: 183 }

serve(getIntentionList, salesForce, ({ timeType, nameOrPhone, ...page }, call) => {
  const days = daysByTimeType[timeType]
  const due = readable(call).all(one => !days || one.planVisitTime.slice(0, 10) <= inDays(days))
  // Who still waits for a visit stands first, the nearest at the top. What is over follows, the latest first.
  const [waiting, over] = partition(sortBy(due, ['planVisitTime']), one => one.status === 0)
  const found = [...waiting, ...over.toReversed()].filter(one => {
    const customer = customerOf(one)
    return isSought(customer, nameOrPhone, !canModify(customer, call.member))
  })
  return pageOf(found, page, one => shown(one, call.member))
})
serve(getIntentionInfo, salesForce, ({ id }, call) => shown(readable(call).need(id), call.member))
serve(getIntentionTruck, salesForce, () =>
  truckModels.map(({ modelCode, modelName }) => ({ modelCode, modelName })),
)
serve(putEditIntention, salesForce, ({ id, intentionTruckRefList }, call) => {
  const intention = readable(call).need(id)
  const rows = intentionTruckRefList.map(row => {
    const model = truckModels.find(one => one.modelCode === row.predictBuyCarId)
    refuseUnless(model, '请选择意向车型')
    refuseUnless(isQuantity(row.buyNum), '请输入购车数量')
    return { ...row, predictBuyCarName: model.modelName }
  })
  purchaseIntentions.update(intention.id, { intentionTruckRefList: rows })
})
