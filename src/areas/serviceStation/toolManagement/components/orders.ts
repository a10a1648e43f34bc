import type { Page } from '@/api/operation'
import type { ListQuery } from '@/api/toolManagement/service'
import { isFactoryUser } from '@/areas/serviceStation/components/station'

type List<Row> = (query: ListQuery) => Promise<Page<Row>>

/** The operation for a page's `type`. Without a type, the user's workplace decides. */
export const listFor = <Row>(type: string | undefined, me: List<Row>, factory: List<Row>) =>
  (type ? type === 'factory' : isFactoryUser()) ? factory : me

/** Reads an order from the lists, since no operation reads a single one: by its id, or else by its number. */
export async function latestOf<Row extends { id: number; orderNo?: string }>(
  handedOver: Partial<Row>,
  me: List<Row>,
  factory: List<Row>,
) {
  const { id, orderNo } = handedOver
  const { list } = await listFor(undefined, me, factory)({ keyword: orderNo, pageNum: 1, pageSize: 1000 })
  if (id) return list.find(one => one.id === id) ?? (handedOver as Row)
  return orderNo ? list.find(one => one.orderNo === orderNo) : undefined
}
