import { customerTypes, truckChannel } from '@/api/customerBook'
import { salesMarket } from '@server/marketing/salesCustomers'
import { contracts, quantityOf } from './contracts'
import { contractOf, ordersOf, shipmentsOf } from './orders'

// A customer's deals in the sales book follow from the contracts.
salesMarket.deals = {
  of(customerId) {
    const signed = contracts.where('customerId', customerId).filter(one => Boolean(one.signDate))
    return {
      customerResps: signed.map(contract => ({
        signDate: contract.signDate!,
        contractNumber: contract.contractNumber,
        totalProductCount: quantityOf(contract),
        productCustomerResps: contract.products.map(({ modelName, quantity }) => ({
          productChannel: truckChannel,
          productName: modelName,
          productCount: quantity,
          productMeasurement: '台',
        })),
      })),
      /** Worked out only when asked for, since lists don't need it. */
      get orderResps() {
        return shipmentsOf(signed.flatMap(ordersOf)).map(orders => ({
          checkOutDate: orders[0].shippedAt!.slice(0, 10),
          contractNumber: contractOf(orders[0]).contractNumber,
          totalFinishCount: orders.length,
          orderDetailResps: orders.map(({ modelName, orderNo }) => ({ goodsName: modelName, orderNo })),
        }))
      },
    }
  },

  /** Gives the contracts of a customer to the one into whom he is merged. */
  move(fromId, intoId) {
    for (const { id } of contracts.where('customerId', fromId)) contracts.update(id, { customerId: intoId })
    if (this.of(intoId).orderResps?.length) salesMarket.customers.update(intoId, { type: customerTypes.A })
  },
}
