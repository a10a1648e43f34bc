import type { Page } from '@/api/operation'

/** For a list whose rows have their lead's id alone: makes it the rows' own. */
export const withLeadIds =
  <Query, Row extends { clueId: string }>(ask: (query: Query) => Promise<Page<Row>>) =>
  async (query: Query) => {
    const page = await ask(query)
    return { ...page, list: page.list.map(row => ({ ...row, id: row.clueId })) }
  }
