import { expect, test } from 'vitest'
import { getIntentionList } from '@/api/marketing/intention'
import { cast } from '@server/core/cast'
import { inDays, setClock } from '@server/core/clock'
import { person } from '@server/testing'

test('a visit in eight days is not due within seven, whatever the hour', async () => {
  const seller = person(cast.salesperson)
  const dueIn = async (timeType: string) => {
    const { list } = await seller(getIntentionList, { timeType, pageNum: 1, pageSize: 100 })
    return list.map(one => one.planVisitTime.slice(0, 10))
  }
  const day = (await dueIn('all')).toSorted().at(-1)!
  const before = (days: number) => Date.parse(`${day}T11:00`) - days * 86_400_000
  setClock(before(8))
  expect(await dueIn('1')).not.toContain(day)
  setClock(before(7))
  expect(inDays(7)).toBe(day)
  expect(await dueIn('1')).toContain(day)
})
