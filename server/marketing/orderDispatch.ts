/*
 * Answers which of the caller's customers have ordered trucks for a given demand month, with one
 * row per dispatched order. The orders sit in one collection that starts with demo rows, and
 * requests only read it. Customer details, texts and delivery counts are looked up at the request,
 * so a row shows the customer as he is now. When customers are merged, a hook moves the orders to
 * the one who remains.
 */
import { range, sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { getCustomerSummary, type DispatchDemandLine } from '@/api/marketing/monthPlans'
import { isSame } from '@/utils/form'
import { cast } from '@server/core/cast'
import { collection } from '@server/core/database'
import { serve } from '@server/core/serve'
import { inMonths } from '@server/core/clock'
import { customerWith, isOwnedBy } from './customerBook/customers'
import { textsOf } from './customerBook/views'
import { demoCustomersOf } from './demoWork'
import { truckModels } from './dictionaries'
import { dealCounts } from './monthPlans/plans'
import { salesMarket } from './salesCustomers'

/**
 * The merge below expects at most one order for a customer and month, since it looks for a single
 * other one.
 */
interface DispatchedOrder {
  customerId: number
  month: string
  lines: DispatchDemandLine[]
}

/** The order-dispatch table, which another system fills. Each month, two customers of each planner have ordered. */
const dispatchedOrders = collection<DispatchedOrder>('dispatchedOrders', () =>
  [cast.salesperson, cast.secondSalesperson, cast.jiangsuSalesperson, cast.provinceManager].flatMap(by =>
    demoCustomersOf(by)
      .filter((_, place) => place === 0 || place === 6)
      .flatMap(({ id: customerId }, index) =>
        range(-6, 13).map(months => ({
          customerId,
          month: inMonths(months),
          lines: truckModels.slice(index, 2).map(({ modelCode, modelName }, nth) => ({
            hostCode: modelCode,
            carModelName: modelName,
            demandQuantity: 6 - 2 * nth,
            orderType: '1',
            orderTypeName: '整车销售',
            weeklyPlan: `WEEK_${nth + 2}`,
            weeklyPlanName: `第${nth + 2}周`,
          })),
        })),
      ),
  ),
)

salesMarket.onMerge.push((fromId, customerId) => {
  for (const { id, month, lines } of dispatchedOrders.where('customerId', fromId)) {
    // If both customers ordered in this month, the moved order takes the lines of both, those of
    // the remaining customer first, and his own order is removed. Otherwise he would show two rows
    // for the month.
    const other = dispatchedOrders.where('customerId', customerId).find(one => one.month === month)
    if (other) dispatchedOrders.remove(other.id)
    dispatchedOrders.update(id, { customerId, lines: [...(other?.lines ?? []), ...lines] })
  }
})

/** The codes for a customer's number of electric trucks, each with the least number. */
const holdings = {
  ABOVE_50: 50,
  FROM_30_TO_50: 30,
  FROM_20_TO_30: 20,
  FROM_10_TO_20: 10,
  FROM_5_TO_10: 5,
  BELOW_5: 0,
}

// The first holding whose least number is not above the stock wins, so `holdings` must stay in
// descending order: 35 trucks fail 50 and pass 30, which gives FROM_30_TO_50. A stock that is not
// a number passes none and leaves the field undefined.
serve(getCustomerSummary, salesForce, ({ demandMonth }, { member }) =>
  dispatchedOrders
    .all(
      one => isSame(one.month, demandMonth) && isOwnedBy(customerWith(salesMarket, one.customerId), member),
    )
    .map(({ customerId, lines }) => {
      const customer = customerWith(salesMarket, customerId)
      const { sceneTypeName, customerCateName, customerPropertyName, typeName } = textsOf(
        salesMarket,
        customer,
      )
      const { name: customerName, sceneType, customerCate, customerProperty, type: customerType } = customer
      return {
        customerId,
        customerName,
        sceneType,
        sceneTypeName,
        customerCate,
        customerCateName,
        customerProperty,
        customerPropertyName,
        customerType,
        customerTypeName: typeName,
        totalDemandQuantity: sumBy(lines, line => line.demandQuantity),
        cumulativePurchaseQuantity: dealCounts(salesMarket, customerId).deliverCount,
        customerNewEnergyHoldings: Object.entries(holdings).find(
          ([, least]) => Number(customer.electricityStock) >= least,
        )?.[0],
        detailList: lines,
      }
    }),
)
