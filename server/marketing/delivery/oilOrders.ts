/*
 * Shows a customer's oil order to a dealer who scans its code, and marks the order as written off
 * when the oil is handed out. Both calls find the order through `orderOf`, so the check of the
 * customer can't be left out of one of them. The write-off time doubles as the flag that the order
 * is used up.
 */
import * as api from '@/api/marketing/scanVerification'
import { times } from '@/utils/money'
import { orgs } from '@server/core/cast'
import { nowText } from '@server/core/clock'
import { collection } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { refuseUnless } from '@server/core/refusal'
import { demoCodes } from '@server/core/samples'
import { serve } from '@server/core/serve'
import { daysAgo } from '@server/marketing/contracts/demo'

type OilOrder = Omit<api.OilOrderDetail, 'characterValueList' | 'truckAttachUrl'> & {
  userId: number
  characters: string[]
}

/**
 * The id also sets the age: order 15 is three days old. With a quantity of 2, a price of 235.5
 * gives an amount of 471.
 */
const demoOrder = (id: number, goodsName: string, price: number, characters: string[]) => ({
  id,
  userId: 7,
  orderNo: orderNumber('YP', daysAgo(id - 12)),
  goodsName,
  quantity: 2,
  amount: times(price, 2),
  customerName: '赵建国',
  createTime: daysAgo(id - 12),
  normDesc: '18L/桶',
  characters,
})

export const oilOrders = collection<OilOrder>('oilOrders', () => [
  demoOrder(15, '重负荷齿轮油', 468, ['85W-90', '18L/桶']),
  demoOrder(16, '电池冷却液', 235.5, []),
  { ...demoOrder(17, '液压油', 320, ['46号']), writeOffTime: daysAgo(1), writeOffOrgName: orgs.dealer.name },
])

demoCodes('油品核销', () =>
  Object.fromEntries(
    oilOrders
      .all()
      .map(({ id, userId, goodsName }) => [goodsName, JSON.stringify({ preOrderId: id, userId })]),
  ),
)

/**
 * The order in a scanned code, which names its customer, too. An order of another customer is refused, since anybody can
 * make a code.
 */
function orderOf({ id, userId }: { id: number | string; userId: number | string }) {
  const order = oilOrders.get(id)
  // The code may hold the user as text or number, hence `Number`. A missing order fails here too,
  // as its `userId` is undefined.
  refuseUnless(order?.userId === Number(userId), '订单不存在', 404)
  return order
}

serve(api.saoTruckOrderDetail, api.dealers, key => {
  const { characters, ...order } = orderOf(key)
  return {
    ...order,
    truckAttachUrl: demoPhoto(order.goodsName),
    characterValueList: characters.map(name => ({ characterValueName: name, imgUrl: demoPhoto(name) })),
  }
})

serve(api.SubmitWriteOffOrder, api.dealers, (key, { org }) => {
  const { id, writeOffTime } = orderOf(key)
  // This keeps the time and dealer of the first write-off from being overwritten by a second.
  refuseUnless(!writeOffTime, '该订单已核销', 409)
  oilOrders.update(id, { writeOffTime: nowText(), writeOffOrgName: org.name })
})
