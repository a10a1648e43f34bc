/*
 * Checks the records that sellers and their managers keep: prices, managers' visits and leave,
 * publishing records, homes and activities. Nearly all calls are made by the same two people, a
 * seller and the head of a branch, which shows what each may read and change. Tests that depend on
 * a deadline set the clock themselves before they call. Several run through a chain of saves in
 * which each step relies on the one before, so their lines can't be reordered.
 */
import { expect, it } from 'vitest'
import { deleteAct, getActivity, getActivityDetailA, putActivity } from '@/api/marketing/activity'
import { createVisit, getDetailList, getManagerList } from '@/api/marketing/managerVisit'
import { configSave, getCredential } from '@/api/marketing/media'
import { judgeCarOffer, modifyOffer, queryPersonCarOffer } from '@/api/marketing/quotation'
import { getRentHouseList } from '@/api/marketing/rentHouse'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { person, refused } from '@server/testing'
import { activities } from './activities'
import { leaves } from './reports/attendance'
import { salesMarket } from './salesCustomers'
import { salesUnits } from './salesOrganisation'

const [chen, wang] = [cast.salesperson, cast.branchHead].map(person)

// The company's 470,000 bounds the branch price (type 4), the branch price bounds the seller's own
// minimum (type 2), and that bounds his offer (type 1). A price equal to the minimum above it is
// accepted.
it('holds each price to the minimum of the level above', async () => {
  await refused(wang(modifyOffer, { id: 1, type: 4, offer: 469_999 }), '价格不能低于公司最低价470000元')
  await refused(chen(modifyOffer, { id: 1, type: 4, offer: 480_000 }), '您没有该操作的权限')
  await chen(modifyOffer, { id: 1, type: 1, offer: 472_000 })
  await wang(modifyOffer, { id: 1, type: 4, offer: 480_000 })
  // His 472,000 was allowed while the branch had no price of its own. It now lies under the
  // branch's 480,000, so the answer is raised to that.
  expect(await chen(queryPersonCarOffer, { id: 1 })).toMatchObject({ personOffer: 480_000 })
  await refused(chen(modifyOffer, { id: 1, type: 1, offer: 475_000 }), '价格不能低于分公司最低价480000元')
  await chen(modifyOffer, { id: 1, type: 2, offer: 490_000 })
  expect(await chen(queryPersonCarOffer, { id: 1 })).toMatchObject({ personOffer: 490_000 })
  await refused(chen(modifyOffer, { id: 1, type: 1, offer: 485_000 }), '价格不能低于个人最低价490000元')
  // The judgement goes by the branch's 480,000 and not by his personal minimum of 490,000: 479,999
  // fails, and 480,000 passes.
  for (const [offer, offerJudge] of [
    [479_999, 0],
    [480_000, 1],
  ])
    expect(await chen(judgeCarOffer, { id: 1, offer })).toEqual({ offerJudge })
  await refused(chen(judgeCarOffer, { offer: 470_000 }), '请先选择车型')
})

it('takes the prices of the branch that somebody heads, also if he sells for another one', async () => {
  const north = salesUnits.only({ name: '华北分公司' })
  // The seller now heads the northern branch, but still sells for his own.
  salesUnits.update(north.id, { managerIds: [...north.managerIds, chen.member.id] })
  await chen(modifyOffer, { id: 1, type: 4, offer: 480_000 })
  const offers = [chen, wang, person(cast.northSalesperson)].map(who => who(queryPersonCarOffer, { id: 1 }))
  const least = (await Promise.all(offers)).map(one => one.companyLowPrice)
  // His price went to the branch that he heads: the northern seller's minimum rose to 480,000. He
  // and the head of his own branch still see the company's 470,000.
  expect(least).toEqual([470_000, 470_000, 480_000])
})

it("locks a day's entries at noon of the next, and still takes new ones", async () => {
  const entry = { type: 2 as const, startTime: '2026-03-10 08:00:00', endTime: '2026-03-10 08:00:00' }
  // With an id this changes the entry, without one it adds another to the same day.
  const save = (id?: number) =>
    wang(createVisit, { id: 20260310, visitTimeStr: '2026-03-10', csVisitManagerDetailReq: { ...entry, id } })
  setClock('2026-03-11 11:58')
  // On 11 March the month has eleven rows, one for each day so far.
  expect(await wang(getManagerList, { visitTime: '2026-03' })).toHaveLength(11)
  const [{ id }] = await wang(getDetailList, { id: 20260310 })
  await save(id)
  // Two minutes earlier the same change went through. From 12:00 on, the entry is fixed.
  setClock('2026-03-11 12:00')
  await refused(save(id), '该日记录已锁定，不能修改')
  await save()
  // Just the save without an id added an entry, so the day went from two to three.
  expect(await wang(getDetailList, { id: 20260310 })).toHaveLength(3)
})

it("names a day of leave in the manager's log", async () => {
  setClock('2026-03-11 10:00')
  leaves.insert({ memberId: cast.branchHead.memberId, day: '2026-03-11', reason: '婚假' })
  // The first row is today's, so the list runs from the newest day back. The leave has to be
  // stored for the same day as the clock shows.
  const [today] = await wang(getManagerList, { visitTime: '2026-03' })
  expect(today).toMatchObject({ isLeave: 1, leaveName: expect.stringMatching(/假$/) })
})

it('takes one publishing record for this month or the last', async () => {
  // In January the month before belongs to the old year, so a check that compared month numbers
  // alone would refuse December.
  setClock('2027-01-05 10:00')
  const url = demoPhoto('截图')
  const row = { certificateSort: 0, certificateName: '实录', publishYearMonth: '2026-12-02', playCount: '12' }
  const send = (yearMonth: string) =>
    chen(getCredential, { yearMonth, imageUrl: [url], certificateListInfo: [row] })
  const settings = { platform: '抖音', mediaName: '陈立说卡车', yearMonth: '2027-1' }

  await refused(chen(configSave, { ...settings, uploadUrl: '' }), '请上传凭证')
  await chen(configSave, { ...settings, uploadUrl: url })
  await refused(send('2026-11'), '只能上传当前月或上个月的凭证')
  // The refused November record left nothing behind that blocks this one. After it, December is
  // taken.
  await send('2026-12')
  await refused(send('2026-12'), '该月已提交过凭证')
})

it('keeps only the newest home in effect, until its end', async () => {
  const newest = async () => (await chen(getRentHouseList, { pageNum: 1, pageSize: 2 })).list
  setClock('2026-03-10 10:00')
  // 61 days from 10 March lead to 10 May: 21 in March, 30 in April and 10 in May.
  expect(await newest()).toMatchObject([{ isActive: 1, remainingDays: 61 }, { isActive: 0 }])
  setClock('2026-05-11 00:01')
  // One minute into 11 May the newest home has ended, and the older one doesn't come back into
  // effect.
  expect(await newest()).toMatchObject([{ isActive: 0 }, { isActive: 0 }])
})

it('lets a manager read an activity, and only its owner change it', async () => {
  const activity = await wang(getActivityDetailA, { id: 1 })
  // The manager has just read this activity, but for a change he is told that it doesn't exist.
  await refused(wang(putActivity, activity), '活动不存在')
  // An end that can't be read as a time is refused with the same message as one before the start.
  // The rest of the activity is sent unchanged, so the end alone can be the cause.
  for (const endTime of ['2020-01-01 00:00:00', '下午'])
    await refused(chen(putActivity, { ...activity, endTime }), '活动结束时间不能早于开始时间')
  for (const buyNum of [-1, 'abc']) {
    const activityResults = activity.activityResults.map(row => ({ ...row, buyNum }))
    await refused(chen(putActivity, { ...activity, activityResults }), '购车数量输入有误')
  }
})

it('names the customers of an activity as they are called now', async () => {
  const name = '宁波远航物流有限公司'
  // The activity itself isn't touched. Its names must come from the customer's record at the time
  // of reading, and not from a copy made when it was saved.
  salesMarket.customers.update(Number(activities.get(1)!.activityCustomerId), { name })
  const named = { orgName: name, activityResults: [{ customerName: name }] }
  expect(await chen(getActivityDetailA, { id: 1 })).toMatchObject(named)
  const { list } = await chen(getActivity, { pageNum: 1, pageSize: 99 })
  expect(list.find(one => one.id === 1)?.orgName).toBe(name)
})

it('lets only the owner of an activity delete its results, of which one has to stay in a save', async () => {
  const [result] = (await chen(getActivityDetailA, { id: 1 })).activityResults
  await refused(wang(deleteAct, { id: result.id! }), '活动不存在')
  await chen(deleteAct, { id: result.id! })
  const left = await chen(getActivityDetailA, { id: 1 })
  // Deleting may take the last result away, but the save below refuses an activity without any.
  // The owner has to add a customer before he can save again.
  expect(left.activityResults).toEqual([])
  await refused(chen(putActivity, left), '至少新增一个客户信息')
})

it('finds an activity by the company and the contact that its card shows', async () => {
  const found = async (nameOrPhone = '') =>
    (await chen(getActivity, { nameOrPhone, pageNum: 1, pageSize: 99 })).list
  // The search words are taken from a row that an empty search returned, so the test holds for
  // whatever names the demo data has.
  const [{ id, orgName, activityCustomer }] = await found()
  for (const name of [orgName, activityCustomer]) expect((await found(name)).map(one => one.id)).toContain(id)
})

it('finds an activity by a hidden phone number only as a whole', async () => {
  const found = async (who: typeof chen, nameOrPhone = '') =>
    (await who(getActivity, { nameOrPhone, pageNum: 1, pageSize: 9 })).list
  // The number is read as the owner and searched for as the manager.
  const [{ id, phone = '' }] = await found(chen)
  // The second form has a blank after the first three digits, as in "138 0000 0000" for its start,
  // and must find the same activity.
  for (const whole of [phone, phone.replace(/^\d{3}/, '$& ')])
    expect((await found(wang, whole)).map(one => one.id)).toContain(id)
  // One digit short finds nothing. If parts matched, a number that is hidden from the manager
  // could be worked out digit by digit.
  expect(await found(wang, phone.slice(0, -1))).toEqual([])
})
