/*
 * Keeps demo borrow orders and tells which of the caller's orders list a given part, for use in a
 * repair. An order holds part numbers without quantities, so it either offers a part or doesn't.
 */
import { getBorrowOrder } from '@/api/serviceStation/cost'
import { homeStations } from '@/api/serviceStation/serviceOrder'
import { at, cast, orgs } from '@server/core/cast'
import { collection } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { serve, type Call } from '@server/core/serve'
import { materials, storehouses } from './stock'

interface BorrowOrder {
  memberId: number
  orderNo: string
  supplierStorehouseId: number
  materialNos: string[]
}

/**
 * The part numbers are copied when the demo data is made. Parts whose `borrowerHoldQuantity` is 0
 * or missing are left out, and later changes to that quantity don't reach the orders.
 */
const borrowOrders = collection<BorrowOrder>('borrowOrders', () =>
  [cast.engineer, cast.socialEngineer, cast.stationManager, at(cast.stationManager, orgs.socialStation)].map(
    ({ memberId }) => ({
      memberId,
      orderNo: orderNumber('JJ'),
      supplierStorehouseId: storehouses.only({ orgId: orgs.warehouse.id }).id,
      materialNos: materials.all(part => Boolean(part.borrowerHoldQuantity)).map(part => part.materialNo),
    }),
  ),
)

/** The caller's borrow orders from which a repair can take this part. */
export const borrowOrdersWith = (materialNo: string, { member }: Call) =>
  borrowOrders.all(order => order.memberId === member.id && order.materialNos.includes(materialNo))

serve(getBorrowOrder, homeStations, ({ materialNo }, call) =>
  borrowOrdersWith(materialNo, call).map(({ id, orderNo, supplierStorehouseId }) => ({
    id,
    orderNo,
    supplierStorehouseId,
  })),
)
