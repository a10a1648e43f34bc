import { expect, test } from 'vitest'
import { getIntentionInfo, getIntentionList } from '@/api/marketing/intention'
import { maskMiddle } from '@/utils/format'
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

test('who still waits for a visit stands first, the nearest at the top, and what is over the latest first', async () => {
  const page = { timeType: 'all', pageNum: 1, pageSize: 100 }
  const { list } = await person(cast.salesperson)(getIntentionList, page)
  const waiting = list.filter(one => one.status === 0)
  expect(list.slice(0, waiting.length)).toEqual(waiting)
  const [days, pastDays] = [waiting, list.slice(waiting.length)].map(some =>
    some.map(one => one.planVisitTime),
  )
  expect([days, pastDays]).toEqual([days.toSorted(), pastDays.toSorted().toReversed()])
  for (const some of [days, pastDays]) expect(new Set(some).size).toBeGreaterThan(1)
})

test('no demo intention is older than the month within which its customer wants to buy', async () => {
  const page = { timeType: 'all', pageNum: 1, pageSize: 999 }
  const { list } = await person(cast.salesperson)(getIntentionList, page)
  expect(list.filter(one => one.createTime < inDays(-31))).toEqual([])
})

test('a manager reads masked phone numbers, and finds a customer only by the whole number', async () => {
  const intentionsOf = async (actor: typeof cast.salesperson, nameOrPhone = '') =>
    (await person(actor)(getIntentionList, { timeType: 'all', nameOrPhone, pageNum: 1, pageSize: 999 })).list
  const { id, phone } = (await intentionsOf(cast.salesperson)).find(one => /^\d{11}$/.test(one.phone))!
  const masked = { id, phone: maskMiddle(phone), wechatNum: maskMiddle(phone) }
  for (const whole of [phone, phone.replace(/^\d{3}/, '$& ')])
    expect(await intentionsOf(cast.provinceManager, whole)).toContainEqual(expect.objectContaining(masked))
  expect(await person(cast.provinceManager)(getIntentionInfo, { id })).toMatchObject(masked)
  const ids = (await intentionsOf(cast.provinceManager, phone.slice(0, 10))).map(one => one.id)
  expect(ids).not.toContain(id)
})
