import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { loadDictionaries } from '@/services/dictionaries'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { customerConditions, customerQuery, filterDictionaries } from './conditions'
import { salesMarket } from './markets/sales'

const { api, dictionarySource, list } = salesMarket

test('each filter finds some of the customers, and not all', async () => {
  await signInAs(cast.salesperson)
  const found = async (filter: Record<string, string>) =>
    (await api.getCustomerList({ ...customerQuery(filter), pageNum: 1, pageSize: 1 })).total
  const all = await found({})
  const types = [...filterDictionaries(list.filters), 'labels']
  const conditions = customerConditions(list.filters, await loadDictionaries(dictionarySource, types), false)
  const lastMonth = dayjs().subtract(1, 'month')
  for (const condition of conditions) {
    const choices =
      'from' in condition
        ? [condition.from, condition.until].map(field => ({
            [field]: lastMonth.format(condition.mode === 'day' ? 'YYYY-MM-DD' : 'YYYY-MM'),
          }))
        : condition.options.map(({ dicCode }) => ({ [condition.field]: String(dicCode) }))
    const counts = await Promise.all(choices.map(found))
    const divides = counts.some(count => count > 0 && count < all)
    expect(divides, condition.title).toBe(true)
  }
})
