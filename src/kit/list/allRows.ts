import type { Page, Paging } from '@/api/operation'

/** Loads a list whole, page after page, since a server may allow no more than 100 rows a page. */
export async function allRows<Row>(ask: (paging: Paging) => Promise<Page<Row>>) {
  const rows: Row[] = []
  for (let pageNum = 1; ; pageNum++) {
    const { list, total } = await ask({ pageNum, pageSize: 100 })
    rows.push(...list)
    if (!list.length || !(rows.length < total)) return rows
  }
}
