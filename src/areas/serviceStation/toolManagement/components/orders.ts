import type { Page } from '@/api/operation'
import type { ListQuery } from '@/api/toolManagement/service'
import { isFactoryUser } from '@/areas/serviceStation/components/station'
import { allRows } from '@/kit/list/allRows'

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
  const ask = listFor(undefined, me, factory)
  const found = await allRows(paging => ask({ ...paging, keyword: orderNo }))
  if (id) return found.find(one => one.id === id) ?? (handedOver as Row)
  return orderNo ? found.find(one => one.orderNo === orderNo) : undefined
}
