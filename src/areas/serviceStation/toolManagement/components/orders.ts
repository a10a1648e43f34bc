import type { Page } from '@/api/operation'
import type { ListQuery } from '@/api/toolManagement/service'
import { isFactoryUser } from '@/areas/serviceStation/components/station'

type List<Row> = (query: ListQuery) => Promise<Page<Row>>

/** The list that a page's `type` asks for. Without one, the user's own. */
export const listFor = <Row>(type: string | undefined, me: List<Row>, factory: List<Row>) =>
  (type ? type === 'factory' : isFactoryUser()) ? factory : me

/** No operation reads one order, so it is sought in the user's list. */
export async function findOrder<Row extends { orderNo: string }>(
  orderNo: string,
  me: List<Row>,
  factory: List<Row>,
) {
  const { list } = await listFor(undefined, me, factory)({ keyword: orderNo, pageNum: 1, pageSize: 20 })
  return list.find(one => one.orderNo === orderNo)
}
