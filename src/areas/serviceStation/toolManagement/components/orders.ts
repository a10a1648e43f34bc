import type { Page } from '@/api/operation'
import type { ListQuery } from '@/api/toolManagement/service'
import { isFactoryUser } from '@/areas/serviceStation/components/station'

type List<Row> = (query: ListQuery) => Promise<Page<Row>>

/** The list that a page's `type` asks for. Without one, the user's own. */
export const listFor = <Row>(type: string | undefined, me: List<Row>, factory: List<Row>) =>
  (type ? type === 'factory' : isFactoryUser()) ? factory : me

/**
 * No operation reads one order: a list has handed it over, and may know it as it is by now. A link only names its number.
 */
export async function latestOf<Row extends { id: number; orderNo: string }>(
  handedOver: Partial<Row>,
  me: List<Row>,
  factory: List<Row>,
) {
  const { id, orderNo } = handedOver
  const { list } = await listFor(undefined, me, factory)({ keyword: orderNo, pageNum: 1, pageSize: 20 })
  return list.find(one => one.orderNo === orderNo) ?? (id ? (handedOver as Row) : undefined)
}
