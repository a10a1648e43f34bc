import { directions, type MaterialShopOrder } from '@/api/serviceStation/partStation'
import { handOver, openedWith } from '@/kit/page/handOver'

/** The order that the next page is about. Each page takes it away, so it has to be set before each `open`. */
export const partOrderDetail = handOver<MaterialShopOrder>('partOrderDetail')

/** The order that the current page is about. */
export const handedOrder = () => openedWith(partOrderDetail)

const scanning = {
  [directions.outbound]: { verb: '出库', statuses: ['待发货', '部分发货'] },
  [directions.inbound]: { verb: '入库', statuses: ['已发货', '部分发货'] },
} as const

/** Whether the order's parts can be scanned in or out now, by its status text. */
export function scanVerb({ outInFlag, statusName }: MaterialShopOrder) {
  const way = scanning[outInFlag]
  return way?.statuses.some(status => status === statusName) ? way.verb : undefined
}

export const basicFacts = (order: MaterialShopOrder) => ({
  配件订单号: order.orderNo,
  订单类型: order.subBusiTypeName,
  供应商: order.supplierName,
  采购商: order.purchaserName,
})
