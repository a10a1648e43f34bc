import { expect, test } from 'vitest'
import type { Paging } from '@/api/operation'
import { allRows } from './allRows'

test('asks for all further pages at once, also where a server sends fewer rows than asked for', async () => {
  const rows = [1, 2, 3, 4, 5]
  const events: string[] = []
  async function ask({ pageNum }: Paging) {
    events.push(`asked for ${pageNum}`)
    await new Promise(resolve => setTimeout(resolve))
    events.push(`got ${pageNum}`)
    return { list: rows.slice(2 * pageNum - 2, 2 * pageNum), total: rows.length }
  }
  expect(await allRows(ask)).toEqual(rows)
  expect(events).toEqual(['asked for 1', 'got 1', 'asked for 2', 'asked for 3', 'got 2', 'got 3'])
})
