/*
 * Exercises the list of purchase intentions through the served operations, each called as a member
 * of the demo cast. The tests cover which intentions are due and in what order, how visits and
 * activities feed the list, and who may read or correct an entry. Most of them set the clock
 * first, because due days and the times stored by a change depend on it. The helper `call` plays a
 * whole visit, and `closing` builds the request that ends an intention.
 */
import { expect, test } from 'vitest'
import { addActivity } from '@/api/marketing/activity'
import { salesBook } from '@/api/marketing/crm'
import {
  getIntentionInfo,
  getIntentionList,
  putEditIntention,
  type PurchaseIntention,
} from '@/api/marketing/intention'
import { closeIntention } from '@/api/marketing/lostOrders'
import { salesVisitApi } from '@/api/marketing/visits'
import type { VisitSave } from '@/api/visits'
import { emptyIntention } from '@/features/visits/visitRecord'
import { maskMiddle } from '@/utils/format'
import { cast } from '@server/core/cast'
import { inDays, setClock } from '@server/core/clock'
import { person, refused } from '@server/testing'

/** 陈立 visits a customer by phone, and completes the visit. */
async function call(customerId: number, found: Partial<VisitSave> = {}) {
  const seller = person(cast.salesperson)
  // A visit takes two requests: this one plans it and returns the id with which the next one
  // completes it.
  const id = await seller(salesVisitApi.newAddVisit, {
    visitType: 2,
    version: 3,
    customerId,
    address: { address: '江南大道1号', actTime: '2026-12-16 11:00:00' },
    goalList: [{ goal: '回款' }],
    planResult: '回访',
  })
  // `found` is spread before the last two fields, so a test can add findings but can't leave the
  // visit unfinished.
  await seller(salesVisitApi.newVisitUpdate, { id, ...found, visitContent: '已沟通', finishVisit: 1 })
}

test('a visit in eight days is not due within seven, whatever the hour', async () => {
  const seller = person(cast.salesperson)
  const dueIn = async (timeType: string) => {
    const { list } = await seller(getIntentionList, { timeType, pageNum: 1, pageSize: 100 })
    return list.map(one => one.planVisitTime.slice(0, 10))
  }
  // Days written as year, month and day sort correctly as text. An intention without a planned
  // visit gives an empty text, which sorts first and so isn't picked as the latest day.
  const day = (await dueIn('all')).toSorted().at(-1)!
  // Gives 11:00 local time the stated number of days earlier: for 2026-12-20, before(8) is 11:00
  // on 2026-12-12.
  const before = (days: number) => Date.parse(`${day}T11:00`) - days * 86_400_000
  setClock(before(8))
  expect(await dueIn('1')).not.toContain(day)
  setClock(before(7))
  // Makes sure that the day is exactly the limit of the filter, so the next line proves that the
  // limit is included.
  expect(inDays(7)).toBe(day)
  expect(await dueIn('1')).toContain(day)
})

const wholeList = { timeType: 'all', pageNum: 1, pageSize: 100 }

/**
 * The flag 0 closes the intention, and the reason decides how: '已购车' leads to status 1, another
 * reason such as '丢单' to status 2.
 */
const closing = ({ id, customerId }: PurchaseIntention, demandCloseReason: string) => ({
  id,
  bizId: customerId,
  demandFlag: 0 as const,
  demandCloseReason,
  predictBuyTime: '',
  intentionTruckRef: [],
  source: '',
})

test('who still waits for a visit stands first, the nearest at the top, and what is over the latest first', async () => {
  setClock('2026-12-16 10:00')
  const seller = person(cast.salesperson)
  const known = (await seller(getIntentionList, wholeList)).list
  // Intentions from activities are left out, since they are listed as waiting throughout and have
  // no requirement in the book to close.
  const bought = known.filter(one => one.source !== 'activity').slice(-2)
  for (const [hour, intention] of bought.entries()) {
    // The two are closed at 10:30 and 11:30. Different times are needed for the order "latest
    // first" to be tested at all.
    setClock(`2026-12-16 1${hour}:30`)
    await seller(closeIntention, closing(intention, '已购车'))
  }
  const { list } = await seller(getIntentionList, wholeList)
  expect(list.slice(-2).map(one => [one.id, one.status])).toEqual(
    bought.toReversed().map(({ id }) => [id, 1]),
  )
  // 'none' sorts after every digit, so the check expects customers without a planned visit behind
  // those with one.
  const days = list.slice(0, -2).map(one => one.planVisitTime || 'none')
  expect(days).toEqual(days.toSorted())
  // If all days were equal, the comparison above would pass in any order.
  expect(new Set(days).size).toBeGreaterThan(1)
})

test('what a visit finds out is listed, and a correction there reaches the customer', async () => {
  setClock('2026-12-16 10:00')
  const seller = person(cast.salesperson)
  const { id: customerId } = await seller(salesBook.addCustomer, {
    customerCate: 2,
    name: '测试车队',
    contactInfos: [{ name: '钱卫东', phone: '13705709999', nationCode: 'CHN', nationName: '86' }],
  })
  const truck = { predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6 纯电牵引车 423kWh', buyNum: 10 }
  await call(customerId, {
    buyWill: 1,
    intention: { ...emptyIntention(), predictBuyTime: '2027-03', intentionTruckRef: [truck] },
    nextVisit: 1,
    nextVisitType: 1,
    nextVisitTime: '2026-12-20 09:00:00',
  })
  // Reads the list anew at each call, so that every check sees the stored state. The search by
  // name could match several customers, hence the comparison by id.
  const listed = async () =>
    (await seller(getIntentionList, { ...wholeList, nameOrPhone: '测试车队' })).list.find(
      one => one.customerId === customerId,
    )!
  const intention = await listed()
  // The customer's own name is expected in orgName and his contact's in name, as he is listed as a
  // company. The visit's hour is dropped, and the month of purchase comes back as a code.
  expect(intention).toMatchObject({
    orgName: '测试车队',
    name: '钱卫东',
    source: 'visit',
    status: 0,
    planVisitTime: '2026-12-20',
    predictBuyTime: '2',
    intentionTruckRefList: [truck],
  })

  const { id, intentionTruckRefList } = intention
  const corrected = { id, intentionTruckRefList: [{ ...intentionTruckRefList[0], buyNum: 12 }] }
  await seller(putEditIntention, corrected)
  // Reads the customer's page instead of the list, to prove that the correction was stored in the
  // book.
  const { intentionResps } = await seller(salesBook.companyDetail, { id: customerId })
  expect(intentionResps[0].truckRefResps).toMatchObject([{ ...truck, buyNum: 12 }])

  await seller(closeIntention, closing(intention, '丢单'))
  expect(await listed()).toMatchObject({ status: 2 })
  // The same correction passed before, so the refusal comes from the closing alone.
  await refused(seller(putEditIntention, corrected), '该购车意向已关闭')
})

test('what was said at an activity is listed until its customer is visited', async () => {
  setClock('2026-12-16 10:00')
  const seller = person(cast.salesperson)
  const { id: customerId } = await seller(salesBook.addCustomer, { customerCate: 2, name: '测试车队' })
  const truck = { predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6 纯电牵引车 423kWh', buyNum: 3 }
  await seller(addActivity, {
    name: '冬季试驾',
    type: '7',
    activityCustomerId: customerId,
    startTime: '2026-12-15 09:00',
    endTime: '2026-12-15 16:00',
    province: '330000',
    city: '330100',
    area: '330108',
    address: '江南大道1号',
    attachments: [],
    nextVisit: 1,
    planVisitTime: '2026-12-18',
    visitType: '1',
    activityResults: [{ customerId, customerName: '测试车队', predictBuyTime: '2', ...truck }],
  })
  const listed = async () =>
    (await seller(getIntentionList, wholeList)).list.filter(one => one.customerId === customerId)
  const [{ id, intentionTruckRefList }] = await listed()
  await seller(putEditIntention, { id, intentionTruckRefList: [{ ...intentionTruckRefList[0], buyNum: 5 }] })
  expect(await listed()).toMatchObject([
    {
      source: 'activity',
      planVisitTime: '2026-12-18',
      intentionTruckRefList: [{ ...truck, buyNum: 5 }],
    },
  ])

  // This visit, at 11:00 on the 16th, is later than the activity's end at 16:00 on the 15th, so
  // the activity's row no longer counts. The visit reports no intention either, which leaves
  // nothing to list.
  await call(customerId)
  expect(await listed()).toEqual([])
})

test("a manager reads what his people's customers want to buy, and their assistants correct it, too", async () => {
  const intention = (await person(cast.salesperson)(getIntentionList, wholeList)).list[0]
  const { id, customerId, intentionTruckRefList } = intention
  const [manager, assistant] = [person(cast.provinceManager), person(cast.secondSalesperson)]
  expect(await manager(getIntentionInfo, { id })).toMatchObject({ id })
  // The manager has just read this intention, so what he lacks is the right to change the
  // customer.
  await refused(manager(putEditIntention, { id, intentionTruckRefList }), '您无权修改该客户')

  // Before the invitation the intention counts as nonexistent, not as forbidden, so the answer
  // doesn't reveal it.
  await refused(assistant(getIntentionInfo, { id }), '意向不存在')
  const accountId = assistant.member.id
  await person(cast.salesperson)(salesBook.inviteAssistant, { id: customerId, accountId, accountName: '' })
  // Equality with the salesperson's record includes the phone number, so an assistant must get it
  // unmasked.
  expect(await assistant(getIntentionInfo, { id })).toEqual(intention)
  await assistant(putEditIntention, { id, intentionTruckRefList })
})

test('no demo intention is older than the month within which its customer wants to buy', async () => {
  const { list } = await person(cast.salesperson)(getIntentionList, wholeList)
  // Times are compared as text. A time on the 31st day back begins with that day and is longer, so
  // it isn't smaller and still passes.
  expect(list.filter(one => one.createTime < inDays(-31))).toEqual([])
})

test('a manager reads masked phone numbers, and finds a customer only by the whole number', async () => {
  const intentionsOf = async (actor: typeof cast.salesperson, nameOrPhone = '') =>
    (await person(actor)(getIntentionList, { timeType: 'all', nameOrPhone, pageNum: 1, pageSize: 999 })).list
  // An eleven-digit number is needed, because the checks below search by the whole of it and by
  // its first ten digits.
  const { id, phone } = (await intentionsOf(cast.salesperson)).find(one => /^\d{11}$/.test(one.phone))!
  const masked = { id, phone: maskMiddle(phone), wechatNum: maskMiddle(phone) }
  // The number is tried as stored and with a space after its third digit.
  for (const whole of [phone, phone.replace(/^\d{3}/, '$& ')])
    expect(await intentionsOf(cast.provinceManager, whole)).toContainEqual(expect.objectContaining(masked))
  expect(await person(cast.provinceManager)(getIntentionInfo, { id })).toMatchObject(masked)
  const ids = (await intentionsOf(cast.provinceManager, phone.slice(0, 10))).map(one => one.id)
  expect(ids).not.toContain(id)
})
