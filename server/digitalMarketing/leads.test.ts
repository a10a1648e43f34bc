/*
 * Runs the lead requests as four people: the consultant `chen`, a colleague at his store, the
 * manager `zhou`, and the manager of the Nanjing store. A test picks a lead in a fitting state,
 * sends requests as one of them, and then reads the answer, the stored lead, or what others see in
 * lists, to-dos and pushes. Time is set by hand, so the order of `setClock` and the requests is
 * part of what is tested. `refusal` gives the message of a refused request, or "taken" for one
 * that went through.
 */
import dayjs from 'dayjs'
import { groupBy } from 'es-toolkit'
import { beforeEach, describe, expect, test } from 'vitest'
import { closeOrder, hotlineStatuses } from '@/api/digitalMarketing/hotline'
import * as lists from '@/api/digitalMarketing/leadLists'
import * as api from '@/api/digitalMarketing/leads'
import { hotlineChannel, levels } from '@/api/digitalMarketing/options'
import * as pending from '@/api/digitalMarketing/pending'
import { getRevisit, queryRevisitList, saveRevisit } from '@/api/digitalMarketing/revisits'
import { knownPhone } from '@/api/marketing/regionalLeadPool'
import { cast } from '@server/core/cast'
import { inDays, now, setClock } from '@server/core/clock'
import { members } from '@server/core/people'
import { push } from '@server/core/push'
import { isOpenLead, regionalLeads } from '@server/marketing/leads/leads'
import { backend, person, phoneOf, refusal, todosOf } from '@server/testing'
import { storeCast } from './cast'
import { stateOf, type Lead } from './lead'
import { leads } from './records'

const chen = person(cast.salesperson)
const zhou = person(cast.provinceManager)
const colleague = person(storeCast.secondConsultant)
const nanjing = person(storeCast.nanjingManager)
const page = { pageNum: 1, pageSize: 100 }

// The dates in the tests count from here: `inDays(3)` is 2026-03-13, and 2026-03-09 is already
// past.
beforeEach(() => setClock('2026-03-10T10:00'))

/**
 * Leaves out leads with a transfer, even a decided one, so that a test which asks for one starts
 * with none. If nothing matches, reading the id throws and the test fails at once.
 */
const idOf = (matches: (lead: Lead) => boolean) =>
  String(leads.find(lead => lead.ownerId === chen.member.id && !lead.transfers.length && matches(lead))!.id)
/**
 * Overdue leads are left out because they refuse edits and keep a follow-up only as a note, which
 * would upset tests about other things.
 */
const atStage = (stage: number) => idOf(lead => lead.stage === stage && stateOf(lead) !== 'overdue')
const detail = (id: string) => chen(api.getMyClueDetail, { id })

/**
 * Sends the whole form back as it was read, with a valid follow-up on top and `changes` last, so
 * that a test names only what matters to it. The `marketClueStatusReq` marks it as a follow-up;
 * without it, the same request is a plain edit. It reads the form as `chen`, so it fails once he
 * has lost the lead.
 */
const follow = async (id: string, changes: Partial<api.FollowUp>) =>
  chen(api.saveFollowEight, {
    ...(await detail(id)),
    marketClueStatusReq: await chen(api.getClueStatus, { clueId: id }),
    intentionLevel: 'LEVEL_1',
    nextFollowTime: inDays(3),
    followRemark: '再联系',
    ...changes,
  })

describe('a follow-up', () => {
  // A row spoils one field of a follow-up that would otherwise pass. The lead is at stage 70, so
  // 60 would take it backwards, 80 lacks the order that a won lead needs, and 90 is no stage to
  // choose.
  test.each<[Partial<api.FollowUp>, string]>([
    [{ followRemark: ' ' }, '请填写跟进备注'],
    [{ nextFollowTime: '2026-03-09' }, '请选择下次跟进时间'],
    [{ intentionLevel: 'LEVEL_4' }, '请选择暂败原因'],
    [{ intentionCarType: '200,9' }, '请选择意向车型'],
    [{ intentionCarNum: 1.5 }, '请输入正确的意向数量'],
    [{ followStatus: 90 }, '线索阶段不正确'],
    [{ followStatus: 60 }, '线索阶段已变化，请重新打开'],
    [{ followStatus: 80 }, '请先绑定订单'],
  ])('refuses %o', async (changes, message) => {
    expect(await refusal(follow(atStage(70), changes))).toBe(message)
  })

  test('changes neither the store nor the consultant, and an edit is no follow-up', async () => {
    const id = atStage(30)
    // The store and the consultant's name come back with the form as plain fields. They are
    // altered here to show that the server doesn't take them from there.
    await follow(id, { followStatus: 40, followStatusPure: 30, deliveryCenterId: '2', salesName: '别人' })
    const followed = leads.get(id)!
    // Without a `marketClueStatusReq` this is an edit: the purchase method is saved, while the
    // asked stage 70 is ignored, the lead stays at 40, and notes and answers remain as they were.
    await chen(api.saveFollowEight, { ...(await detail(id)), followStatus: 70, purchaseMethod: '全款' })
    expect(leads.get(id)).toMatchObject({ notes: followed.notes, answers: followed.answers })
    const saved = await detail(id)
    expect(saved).toMatchObject({ followStatus: 40, deliveryCenterId: '1', salesName: '陈立' })
    expect([saved.purchaseMethod, saved.followStatusPure]).toEqual(['全款', undefined])
  })

  // The second column is the day expected in the end. The call is first planned in 7 days: LEVEL_5
  // pulls it forward to 2, which is 2026-03-12, while LEVEL_3 leaves it at 7.
  test.each([
    ['LEVEL_5', 2],
    ['LEVEL_3', 7],
  ])('is never later than a changed level allows: %s', async (intentionLevel, days) => {
    const id = atStage(40)
    await follow(id, { intentionLevel: 'LEVEL_2', nextFollowTime: inDays(7) })
    await chen(api.saveFollowEight, { ...(await detail(id)), intentionLevel })
    expect(await detail(id)).toMatchObject({ intentionLevel, nextFollowTime: inDays(days) })
  })

  test('finds the orders of a phone number that is typed in groups', async () => {
    const { id, phone } = leads.find(one => one.ownerId === chen.member.id && one.stage === 70)!
    // A number such as 13900000077 becomes "+86 139-00000077", so the search must drop the country
    // code and the separators before it compares.
    const typed = `+86 ${phone.slice(0, 3)}-${phone.slice(3)}`
    const ordersOf = (orderNo: string) =>
      chen(api.getUnbindOrderList, { clueId: String(id), orderNo, pageNum: 1, pageSize: 9 })
    expect((await ordersOf(typed)).map(one => one.phone)).toContain(phone)
  })

  test("saves nothing with another lead's order", async () => {
    const id = atStage(70)
    const before = leads.get(id)
    // These orders belong to a lead at stage 80, which makes them real but already bound.
    const ids = leads.get(atStage(80))!.orderIds.map(String)
    const saving = follow(id, { followStatus: 80, bindOrderVO: { clueId: id, ids } })
    expect(await refusal(saving)).toMatch('已绑定其他线索')
    // Compared as a whole: the refusal must come before the stage, the note or the next call is
    // written, or half a follow-up would remain.
    expect(leads.get(id)).toEqual(before)
  })
})

// Labels 11 and 12 exclude one another, whereas 31 and 32 may stand together. The last column is
// the expected result of `refusal`, so "taken" means that the note was saved.
test.each([
  ['one', ['11', '12'], '单选标签只能选择一个'],
  ['several', ['31', '32'], 'taken'],
  ['an unknown one', ['99'], '标签不存在'],
])('a note with %s of the labels %j is %s', async (_, labelIds, answer) => {
  const id = atStage(40)
  const note = {
    ...(await detail(id)),
    intentionLevel: 'LEVEL_1',
    nextFollowTime: inDays(3),
    followRemark: '再联系',
  }
  const saveTagsReq = { clueId: id, labelIds, defineLabel: '', selectList: [] }
  expect(await refusal(chen(api.postAddFollowRecord, { ...note, clueNumber: id, saveTagsReq }))).toBe(answer)
})

test('a call alone moves no stage, and an unfinished lead is overdue from 23:30', async () => {
  const id = atStage(10)
  // Records only that the button was tapped. As no result follows, the stage stays at 10 and the
  // lead still falls due tonight.
  await chen(api.postRecordOperation, { id })
  setClock('2026-03-10T23:29')
  expect(await detail(id)).toMatchObject({ followStatus: 10, overdueFlag: 0 })
  // The limit itself counts as late: `stateOf` compares with `<=`, so 23:29 is still in time and
  // 23:30 is not.
  setClock('2026-03-10T23:30')
  expect(await detail(id)).toMatchObject({ followStatus: 10, overdueFlag: 1 })
  expect(await refusal(chen(api.saveFollowEight, await detail(id)))).toBe('线索已逾期，请等待重新分配')
  // Unlike the edit before it, a follow-up on an overdue lead is accepted, but just as a note.
  // Stage 20 is not taken over, and the text gains the caller's name and the level.
  await follow(id, { followStatus: 20, followRemark: '明早来看车' })
  expect(await detail(id)).toMatchObject({ followStatus: 10, overdueFlag: 1 })
  expect(leads.get(id)!.notes.at(-1)!.text).toBe('陈立：较高，明早来看车')
})

// The level alone must not take the lead out of the first calls: at 23:30 it is overdue like one
// without a note.
test('a new lead stays due for its first call also if its buyer is said to have a truck by now', async () => {
  const id = atStage(10)
  const note = { ...(await detail(id)), clueNumber: id, followRemark: '听说已购车' }
  await chen(api.postAddFollowRecord, { ...note, intentionLevel: levels.bought })
  setClock('2026-03-10T23:30')
  expect((await detail(id)).overdueFlag).toBe(1)
})

test("a call planned after 23:30 for the same day is tomorrow's, and not overdue at once", async () => {
  const id = idOf(lead => lead.stage === 60 && lead.nextCall === inDays(3))
  // After 23:30, `callingDay()` is already 2026-03-11. If the 10th were stored as given,
  // `endOfCalls` would lie 15 minutes back and the lead would be overdue as soon as it was saved.
  setClock('2026-03-10T23:45')
  await follow(id, { nextFollowTime: '2026-03-10' })
  expect(await detail(id)).toMatchObject({ overdueFlag: 0, nextFollowTime: '2026-03-11' })
})

test('leads stay within their store, and with their owner', async () => {
  const id = atStage(10)
  const hand = (salesmanId: number) => ({ ids: [id], salesmanId })
  // A colleague of the same store and a manager of another one get the same answer as for a lead
  // that doesn't exist.
  expect(await refusal(colleague(api.getMyClueDetail, { id }))).toBe('线索不存在')
  expect(await refusal(nanjing(api.getMyClueDetail, { id }))).toBe('线索不存在')
  // The manager's allocation is refused as well, because the lead still has an owner. Below, the
  // owner hands it on himself, which works only within his store.
  expect(await refusal(zhou(api.batchAllocation, hand(colleague.member.id)))).toMatch('已分配')
  expect(await refusal(chen(api.postAssignClue, hand(storeCast.nanjingFirst.memberId)))).toMatch('所在门店')
  expect(await refusal(chen(pending.agentStatistics, { type: 2 }))).toMatch('权限')
  expect(await refusal(chen(lists.abortiveList, { type: '1', timeStatus: 0, ...page }))).toMatch('权限')
  await chen(api.postAssignClue, hand(colleague.member.id))
  // Handing a lead on ends the giver's access to its details at once.
  expect(await refusal(detail(id))).toBe('线索不存在')
})

test('a call to a lead that has just passed to a colleague counts', async () => {
  const id = idOf(lead => lead.stage === 10 && !lead.firstCalled)
  // The lead changes hands before the call is recorded, so `chen` is no longer its owner when he
  // reports it.
  await chen(api.postAssignClue, { ids: [id], salesmanId: colleague.member.id })
  expect(await refusal(nanjing(api.postRecordOperation, { id }))).toBe('线索不存在')
  await chen(api.postRecordOperation, { id })
  // The form is read as the colleague, since `chen` can't open the lead any more. His note is what
  // turns the recorded call into `firstCalled`.
  await chen(api.postAddFollowRecord, {
    ...(await colleague(api.getMyClueDetail, { id })),
    clueNumber: id,
    intentionLevel: 'LEVEL_1',
    followRemark: '明天再打',
  })
  expect(leads.get(id)!.firstCalled).toBeTruthy()
})

test('a hotline order counts as called once its follow-up is noted, and not when its buyer was only dialled', async () => {
  const id = atStage(10)
  // Makes a fresh hotline order out of an ordinary lead. The creation time matters, because the
  // status becomes overdue with time, and an earlier `firstCalled` would hide that.
  leads.update(Number(id), { channel: hotlineChannel, created: now(), firstCalled: undefined })
  const status = async () => (await detail(id)).crm400Status
  await chen(api.postRecordOperation, { id })
  setClock('2026-03-10T15:00')
  // The second tap replaces the first: the contact time shown is 15:00 and not 10:00, and the
  // status is still fresh.
  await chen(api.postRecordOperation, { id })
  expect(await status()).toBe(hotlineStatuses.fresh)
  expect(await detail(id)).toMatchObject({ firstContactTime400: '2026-03-10 15:00:00' })
  setClock('2026-03-12T10:00')
  expect(await status()).toBe(hotlineStatuses.overdue)
  // The clock goes back to try the other course: ten minutes after the last call its result is
  // noted, so two days later the order counts as called. The contact time remains that of the
  // call, 15:00, and not that of the note, 15:10.
  setClock('2026-03-10T15:10')
  await follow(id, { followStatus: 20 })
  setClock('2026-03-12T10:00')
  expect(await detail(id)).toMatchObject({
    crm400Status: hotlineStatuses.called,
    firstContactTime400: '2026-03-10 15:00:00',
  })
})

test('the note of a call reaches whoever has been given the lead meanwhile, and changes nothing else', async () => {
  const id = atStage(20)
  // Both are read while `chen` still owns the lead, as after the handover he can't load them any
  // more.
  const [said, clueStatus] = [await detail(id), await chen(api.getClueStatus, { clueId: id })]
  const noted = { ...said, intentionLevel: 'LEVEL_4', failReason: 'FAIL_5', followRemark: '已买了别家' }
  await chen(api.postAssignClue, { ids: [id], salesmanId: colleague.member.id })
  const handedOn = leads.get(id)!
  // The two ways to note a call are tried one after the other. Either could fail the lead with
  // LEVEL_4 if it came from the owner, but from the former one it leaves just a note.
  await chen(api.saveFollowEight, { ...noted, marketClueStatusReq: clueStatus })
  await chen(api.postAddFollowRecord, { ...noted, clueNumber: id, followRemark: '不必再打' })
  const { list } = await colleague(api.getMyClueFollowList, { clueId: id, ...page })
  expect(list.slice(0, 2).map(one => one.followRemark)).toEqual([
    '陈立：无意向，不必再打',
    '陈立：无意向，已买了别家',
  ])
  // Everything but the notes must equal the lead as handed on, so the new owner keeps his stage,
  // his level and his next call.
  expect(leads.get(id)).toEqual({ ...handedOn, notes: leads.get(id)!.notes })
  expect(await refusal(nanjing(api.postAddFollowRecord, { ...noted, clueNumber: id }))).toBe('线索不存在')
  // `said` carries no call status and is therefore an edit, which a former owner may not make.
  expect(await refusal(chen(api.saveFollowEight, said))).toBe('线索不存在')
})

test('an order is bound to its lead also when the call is noted too late', async () => {
  const id = atStage(70)
  const { phone } = leads.get(id)!
  const [order] = await chen(api.getUnbindOrderList, { clueId: id, phone, ...page })
  // Planned for today, so that the lead is overdue at 23:30.
  leads.update(Number(id), { nextCall: inDays(0) })
  setClock('2026-03-10T23:30')
  await follow(id, { followStatus: 80, bindOrderVO: { clueId: id, ids: [order.orderId] } })
  // Stage 80 is not reached, since the follow-up came too late, yet the order is bound all the
  // same. Otherwise the buyer's order would be lost along with the stage.
  expect(await detail(id)).toMatchObject({ followStatus: 70, overdueFlag: 1 })
  const bound = await chen(api.queryBindOrderPhone, { clueId: id, phone, ...page })
  expect(bound.list).toEqual([order])
})

test('a buyer who orders again has all his orders with his lead', async () => {
  const clueId = atStage(80)
  const { phone, orderIds } = leads.get(clueId)!
  const [order] = await chen(api.getUnbindOrderList, { clueId, phone, ...page })
  const bind = (id: string) => chen(api.postbindOrderList, { clueId: id, ids: [order.orderId] })
  // Binding by itself is for won leads. At stage 70 an order has to come with the follow-up that
  // wins the lead.
  expect(await refusal(bind(atStage(70)))).toBe('线索成单后才能追加订单')
  await bind(clueId)
  const { list } = await chen(api.queryBindOrderPhone, { clueId, phone, ...page })
  // Ids are numbers in the lead and strings in the lists, hence the conversion. The default sort
  // compares as text, which does no harm here because both sides are sorted alike.
  expect(list!.map(one => Number(one.orderId)).toSorted()).toEqual(
    [...orderIds, Number(order.orderId)].toSorted(),
  )
})

test('who has just lost a lead finds the order that its buyer names in the call, and binds it', async () => {
  const id = atStage(70)
  const [said, marketClueStatusReq] = [await detail(id), await chen(api.getClueStatus, { clueId: id })]
  await chen(api.postAssignClue, { ids: [id], salesmanId: colleague.member.id })
  const search = { clueId: id, phone: leads.get(id)!.phone, ...page }
  const [order] = await chen(api.getUnbindOrderList, search)
  // The search stays open to `chen`, who has just handed the lead on, but not to a manager of
  // another store.
  expect(await refusal(nanjing(api.getUnbindOrderList, search))).toBe('线索不存在')
  const bindOrderVO = { clueId: id, ids: [order.orderId] }
  // The call status makes this a follow-up, which a former owner may still send. The colleague
  // then finds the order with the lead that is now his.
  await chen(api.saveFollowEight, { ...said, followRemark: '已下单', marketClueStatusReq, bindOrderVO })
  expect((await colleague(api.queryBindOrderPhone, search)).list).toEqual([order])
})

test('what was said about a hotline order stands among the notes, also once the lead has passed on', async () => {
  const id = idOf(lead => lead.channel === hotlineChannel && !lead.chatRecord && stateOf(lead) !== 'overdue')
  await chen(api.postAssignClue, { ids: [id], salesmanId: colleague.member.id })
  // The spaces around the text are there to be trimmed; the note below reads without them.
  await chen(closeOrder, { id, chatRecord: ' 周末到店 ' })
  // The order is closed once its `chatRecord` is set, so a second result is refused and can't
  // overwrite the first.
  expect(await refusal(chen(closeOrder, { id, chatRecord: '客户改期' }))).toBe('没有可关闭的工单')
  expect(await colleague(api.getMyClueDetail, { id })).toMatchObject({ crm400Status: hotlineStatuses.closed })
  const { list } = await colleague(api.getMyClueFollowList, { clueId: id, ...page })
  expect(list[0].followRemark).toBe('周末到店')
  // The lead is looked up before its order is checked. Another store therefore gets the answer for
  // an unknown lead, and doesn't learn that the order is closed.
  expect(await refusal(nanjing(closeOrder, { id, chatRecord: '已回电' }))).toBe('线索不存在')
})

test('each thing that is noted about a lead stays to be read', async () => {
  const id = idOf(lead => lead.channel === hotlineChannel && !lead.chatRecord && stateOf(lead) !== 'overdue')
  // One after the other, because `follow` reads the form afresh and the order of the notes is what
  // counts. The closing text joins the same notes, which are listed from the newest.
  for (const followRemark of ['先了解需求', '已发报价']) await follow(id, { followStatus: 20, followRemark })
  await chen(closeOrder, { id, chatRecord: '周末到店' })
  const { list } = await chen(api.getMyClueFollowList, { clueId: id, ...page })
  expect(list.slice(0, 3).map(one => one.followRemark)).toEqual(['周末到店', '已发报价', '先了解需求'])
})

test('a failed lead is frozen for ten days, and then begins anew with somebody else', async () => {
  const id = atStage(40)
  const marketClueStatusReq = { phoneConnection: 1 } as const
  await follow(id, { intentionLevel: 'LEVEL_4', failReason: 'FAIL_5', marketClueStatusReq })
  const failedAt = dayjs(now())
  const handOut = () => zhou(api.batchAllocation, { ids: [id], salesmanId: colleague.member.id })
  // Whole days are counted and the limit is included: after 10 days the lead is still frozen, and
  // after 11 it is free.
  setClock(failedAt.add(10, 'day').toDate())
  expect(await refusal(handOut())).toMatch('冻结中')
  setClock(failedAt.add(11, 'day').toDate())
  await handOut()
  // The new owner begins at stage 10, without the reason of the failure and without the answers
  // from earlier calls.
  expect(await colleague(api.getMyClueDetail, { id })).toMatchObject({ followStatus: 10, failReasonName: '' })
  expect(await colleague(api.getClueStatus, { clueId: id })).toEqual({})
})

test('a manager who also sells takes up his own failed lead at once', async () => {
  const id = atStage(40)
  await follow(id, { intentionLevel: 'LEVEL_4', failReason: 'FAIL_5' })
  const isFree = async () =>
    (await zhou(lists.abortiveList, { type: '1', timeStatus: 0, ...page })).list.find(
      one => one.clueId === id,
    )?.failStatus
  // The lead still belongs to `chen`, so for the manager it is frozen. Only the owner changes
  // below, and the same list then shows it as free on the very day of the failure.
  expect(await isFree()).toBe(0)
  leads.update(Number(id), { ownerId: zhou.member.id })
  expect(await isFree()).toBe(1)
  await zhou(api.batchAllocation, { ids: [id], salesmanId: zhou.member.id })
  expect(await zhou(api.getMyClueDetail, { id })).toMatchObject({ followStatus: 10 })
})

/**
 * The rest of the transfer form, shared by the tests below. They add the lead, the new city and
 * the target store.
 */
const unnamed = {
  targetCenterName: '',
  afterProvince: '',
  afterProvinceName: '',
  afterCityName: '',
  remark: '',
}

test('a transfer needs a target, waits alone, and is decided once by its own store', async () => {
  const clueId = atStage(40)
  const move = (afterCity: string, targetCenterId: string) =>
    refusal(chen(api.transferClue, { ...unnamed, clueId, afterCity, targetCenterId }))
  const todos = async () => (await todosOf(zhou, `ZT${clueId}`)).length
  const pushes = await phoneOf(chen)

  // No delivery centre is given for this city, so there is nowhere to send the lead.
  expect(await move('4401', '')).toBe('未找到目标交付中心')
  // Store 1 is where the lead already is. The new city is saved at once and nothing waits for
  // approval, which is why the next transfer is still accepted.
  await move('3302', '1')
  expect(await detail(clueId)).toMatchObject({ registrationCityName: '宁波市' })
  expect(await move('3205', '2')).toBe('taken')
  // While one transfer waits, a second is refused even for another city, and the manager has a
  // single to-do.
  expect(await move('3201', '2')).toBe('该线索已有转推在审批中')
  expect(await todos()).toBe(1)
  expect(await refusal(nanjing(api.agreeAndRejct, { clueId, status: 1 }))).toBe('线索不存在')
  await zhou(api.agreeAndRejct, { clueId, status: 2 })
  // Polled, because the push need not have arrived when the decision is answered.
  await expect.poll(() => pushes.at(-1)).toMatch(/申请转到南京交付中心 被驳回$/)
  // A decision is final: agreeing after the refusal changes neither city nor store, and the to-do
  // is gone.
  expect(await refusal(zhou(api.agreeAndRejct, { clueId, status: 1 }))).toBe('该转推已处理')
  expect(await detail(clueId)).toMatchObject({ registrationCityName: '宁波市', deliveryCenterId: '1' })
  expect(await todos()).toBe(0)

  // A refused transfer doesn't block the next one, so the same lead can be sent off again.
  expect(await move('3205', '2')).toBe('taken')
  expect(await todosOf(zhou, `ZT${clueId}`, 'MY_FINISH')).toHaveLength(1) // the first decision is still listed
  // Giving the lead up settles the transfer that still waits, as `declined` does, and so its to-do
  // disappears without a decision of the manager.
  await follow(clueId, { intentionLevel: 'LEVEL_4', failReason: 'FAIL_5' })
  expect(await todos()).toBe(0)
})

test('a lead stays at its store once its buyer has paid a deposit, and with its consultant once he has bought', async () => {
  const stays = '已下定、已成单或暂败的线索不能转移'
  const [clueId, won] = [atStage(40), atStage(80)]
  const move = (id: string) =>
    chen(api.transferClue, { ...unnamed, clueId: id, afterCity: '3205', targetCenterId: '2' })
  expect(await refusal(move(won))).toBe(stays)
  // Here the stage decides and not the colleague, who is of the same store and could be given a
  // lead that isn't won.
  const handOver = chen(api.postAssignClue, { ids: [won], salesmanId: colleague.member.id })
  expect(await refusal(handOver)).toBe('已成单的线索不能转交')
  const givesUp = { ...(await detail(won)), intentionLevel: 'LEVEL_4', failReason: 'FAIL_5' }
  expect(await refusal(chen(api.saveFollowEight, givesUp))).toBe('已成单的线索不能设为无意向')
  expect(await refusal(chen(api.activationClue, { clueNumber: won }))).toBe('线索不是暂败状态')
  await move(clueId)
  // The deposit is paid while the transfer waits. The stage must therefore be checked again on
  // approval, and not just when the transfer is asked for.
  leads.update(Number(clueId), { stage: api.stages.signed })
  expect(await refusal(zhou(api.agreeAndRejct, { clueId, status: 1 }))).toBe(stays)
})

test('a manager who moves a lead himself and decides about that hears nothing of it', async () => {
  const clueId = atStage(40)
  const pushes = await phoneOf(zhou)
  await zhou(api.transferClue, { ...unnamed, clueId, afterCity: '3205', targetCenterId: '2' })
  await zhou(api.agreeAndRejct, { clueId, status: 2 })
  // That nothing comes can't be waited for, so a later push serves as a mark: once it has arrived,
  // an earlier one about the transfer would be there as well.
  push(zhou.member.id, '', '此后的消息', '/pages/index')
  await expect.poll(() => pushes.at(-1)).toBe('此后的消息')
  expect(pushes.filter(one => one.includes('南京交付中心'))).toEqual([])
})

test('a lead whose transfer is agreed leaves its owner, and is handed out by the other store', async () => {
  const clueId = atStage(40)
  await chen(api.transferClue, { ...unnamed, clueId, afterCity: '3205', targetCenterId: '2' })
  await zhou(api.agreeAndRejct, { clueId, status: api.transferDecisions.agree })
  // The lead has no owner now, and `chen` isn't treated as one who has just passed it on: its
  // details are closed to him.
  expect(await refusal(detail(clueId))).toBe('线索不存在')
  // The manager of the old store still gets the answer for a settled transfer, not the one for an
  // unknown lead.
  expect(await refusal(zhou(api.agreeAndRejct, { clueId, status: 2 }))).toBe('该转推已处理')
  const { list } = await nanjing(pending.storeAgentList, {
    commissionType: pending.storeTodos.toAssign,
    ...page,
  })
  expect(list.map(lead => String(lead.id))).toContain(clueId)
})

test('what waits in the tabs of the home page stands in the to-dos, too', async () => {
  const kindsFor = async (who: typeof chen) => groupBy(await todosOf(who), todo => todo.bizTypeDesc)
  // Type 1 asks for the member's own counts, type 2 for those of a manager. The numbers in the
  // tabs must match the number of to-dos of that kind.
  const [own, counts] = [await kindsFor(chen), await chen(pending.agentStatistics, { type: 1 })]
  expect(counts).toMatchObject({ firstCallCount: own.线索首呼.length, secondCallCount: own.线索再呼.length })
  expect(own).toMatchObject({ 首次回访: { length: 2 }, 二次回访: { length: 2 }, '400工单': { length: 2 } })
  // Approving transfers and assigning leads is a manager's work, so a consultant has no to-dos of
  // these kinds.
  expect([own.转推审批, own.线索分配]).toEqual([undefined, undefined])

  const store = await kindsFor(nanjing)
  expect(store.转推审批).toHaveLength(3)
  // Leads to assign are gathered into one to-do per kind with the number in its title, whereas a
  // transfer has a to-do of its own.
  expect(store.线索分配.map(todo => todo.title).sort()).toEqual(['待分配：7条线索', '逾期重分配：3条线索'])

  const region = await kindsFor(zhou)
  const waiting = await zhou(pending.agentStatistics, { type: 2 })
  expect(region.线索分配.map(todo => todo.title).sort()).toEqual([
    `待分配：${waiting!.waitAssignCount}条线索`,
    `逾期重分配：${waiting!.overTimeAssignCount}条线索`,
  ])
  expect(region.转推审批).toHaveLength(waiting!.transferApproveCount!)
})

test('a new lead needs a free phone, and waits at the store of its city', async () => {
  // This city is served by the Nanjing store, while the one in `elsewhere` has no store.
  const lead = { name: '新客户', phone: '13900000077', channelParent: 'CLUE_1', registrationCity: '3201' }
  const add = (changes = {}) => refusal(chen(api.postAddClueInit, { ...lead, ...changes }))
  const elsewhere = { phone: '13900000078', registrationCity: '4401' }
  expect(await add({ ...elsewhere, name: ' ' })).toBe('请输入客户姓名')
  expect(await add(elsewhere)).toBe('taken')
  // Without a store for the city, the customer goes to the regional leads. His phone counts as
  // known from then on, so entering him again is refused.
  expect(regionalLeads.only({ phone: elsewhere.phone })).toMatchObject({ regionCode: '4401' })
  expect(await add(elsewhere)).toBe(knownPhone)
  // The refused attempt must leave nothing behind, as the next one uses the same phone and is
  // taken.
  expect(await add({ channelParent: 'CLUE_14' })).toBe('请选择客户来源')
  expect(await add({ salesmanId: chen.member.id })).toBe('taken')
  expect(await add()).toBe('线索已存在 不可录入')
  expect(await chen(api.validateClue, lead)).toEqual({ success: false })
  // Although the lead is at another store, whoever entered it can still look up which centre has
  // it.
  const { list } = await chen(lists.myRetransferList, { status: '0', customerData: lead.phone, ...page })
  expect(list).toMatchObject([{ followCenterName: '南京交付中心' }])
})

const { memberId: ownerId } = storeCast.secondConsultant
const { memberId: salesmanId } = cast.salesperson
// The columns are the end of the title, who enters the buyer, what differs in the form, and the
// owner expected afterwards. Without an owner, the lead waits to be assigned.
test.each<[string, typeof chen, { registrationCity: string; salesmanId?: number }, nextId?: number]>([
  ['stays with whoever had him', chen, { registrationCity: '3301' }, ownerId],
  ['waits at the store that serves him now', chen, { registrationCity: '3201' }],
  ['goes to whom a manager chooses for him', zhou, { registrationCity: '3301', salesmanId }, salesmanId],
])('a buyer who was given up and is entered again %s', async (_, who, entered, nextId) => {
  const { id, phone, place } = leads.find(one => one.storeId === '1' && stateOf(one) === 'followed')!
  // Gives up a lead that was being followed and puts it with the colleague, so that the former
  // owner differs from both people who enter the buyer again.
  leads.update(id, { stage: api.stages.failed, stageBefore: api.stages.wechat, ownerId })
  expect(await who(api.validateClue, { phone })).toEqual({ success: true })
  const sent = { ...place, ...entered, name: '高志远', phone, channelParent: 'CLUE_1' }
  const answer = await who(api.postAddClueInit, sent)
  // The answer names a consultant only if the buyer returns to his former one. It is empty when he
  // waits at another store, or when the manager has chosen somebody.
  expect(answer).toEqual(nextId === ownerId ? { salesName: members.get(ownerId)!.name } : undefined)
  const lead = leads.only({ phone })
  expect([lead.name, lead.ownerId]).toEqual(['高志远', nextId])
  const { total } = await who(lists.myRetransferList, { status: '0', customerData: phone, ...page })
  expect(total).toBe(Number(entered.registrationCity === '3201')) // a lead that is sent to another store is found there
  // Taken up again, the lead counts as an existing one, so the same form is refused the second
  // time.
  expect(await refusal(who(api.postAddClueInit, sent))).toBe('线索已存在 不可录入')
})

test('a missed revisit moves its date, and a connected first one creates the second', async () => {
  const clueId = idOf(lead => lead.revisits.length === 1)
  const first = { clueId, visitType: 1 as const }
  // Nobody answered, so the visit stays open and merely moves to the new date.
  await chen(saveRevisit, { ...first, phoneConnected: 0, nextVisitTime: '2026-03-12 23:59:59' })
  expect(await chen(getRevisit, first)).toMatchObject({
    visitStatus: 1,
    nextVisitTime: '2026-03-12 23:59:59',
  })
  const reached = { phoneConnected: 1, evaluation: 1, remark: '满意', nextVisitTime: inDays(30) } as const
  // A poor rating needs the customer's problem, which is missing here. The next attempt fails on a
  // remark of 201 characters, and neither of them completes the visit.
  expect(await refusal(chen(saveRevisit, { ...first, ...reached, evaluation: 0 }))).toBe('请输入客户问题')
  const tooLong = { ...first, ...reached, remark: '好'.repeat(201) }
  expect(await refusal(chen(saveRevisit, tooLong))).toBe('请输入本次回访备注')
  await chen(saveRevisit, { ...first, ...reached })
  expect(await refusal(chen(saveRevisit, { ...first, ...reached }))).toBe('该回访已完成')
  const second = await chen(getRevisit, { clueId, visitType: 2 })
  // 30 days after 2026-03-10 is 2026-04-09. The date is sent without a time and comes back with
  // the end of that day.
  expect(second.nextVisitTime).toBe('2026-04-09 23:59:59')
  // The second visit also shows the calls of the first, from the newest: the connected one, then
  // the missed one.
  expect(second.calls!.map(one => one.phoneConnected)).toEqual([1, 0])
})

test('the revisit that is due next stands first', async () => {
  const query = { tabType: 1, source: 1, nameOrPhone: '', ...page } as const
  const days = (await zhou(queryRevisitList, query)).list.map(one => one.nextVisitTime)
  // With a single date in the list, the comparison below would hold for whatever order the rows
  // had.
  expect(new Set(days).size).toBeGreaterThan(1)
  // The dates are written from year to second, so sorting them as text sorts them by time.
  expect(days).toEqual(days.toSorted())
})

/** In his second revisit, a buyer recommends somebody with this number. */
const recommend = (recommendPhone: string) =>
  chen(saveRevisit, {
    clueId: idOf(lead => lead.revisits.length === 2),
    visitType: 2,
    phoneConnected: 1,
    evaluation: 1,
    remark: '满意',
    nextVisitTime: inDays(30),
    recommendName: '高志远',
    recommendPhone,
  })

// The revisited buyer belongs to `chen`, and so does the new lead, which begins at stage 10 and
// needs no assignment.
test('whom a buyer recommends is called by the same consultant', async () => {
  await recommend('13911110077')
  expect(leads.only({ phone: '13911110077' })).toMatchObject({
    name: '高志远',
    ownerId: chen.member.id,
    stage: 10,
  })
})

test('a buyer who was given up and is recommended again has the name that he is recommended with', async () => {
  const given = leads.find(one => one.stage === api.stages.failed)!
  await recommend(given.phone)
  // The lead returns to the stage it had before it failed, unlike a failed one that is handed out,
  // which begins at 10 again.
  expect(leads.get(given.id)).toMatchObject({ name: '高志远', stage: given.stageBefore })
})

test('a note that moves its buyer to where another store is asks for the transfer', async () => {
  const id = atStage(40)
  const note = { ...(await detail(id)), intentionLevel: 'LEVEL_1', nextFollowTime: inDays(3) }
  // City 3205 belongs to store 2 while the lead is at store 1. The note itself thus opens a
  // transfer for the manager to approve, without a separate request.
  await chen(api.postAddFollowRecord, {
    ...note,
    clueNumber: id,
    followRemark: '客户已搬到苏州',
    registrationCity: '3205',
  })
  expect(await todosOf(zhou, `ZT${id}`)).toHaveLength(1)
})

test('a buyer who was not reached reads who has called him', async () => {
  const clueId = atStage(10)
  await chen(api.firstCallSms, { clueId })
  const sent: { to: string; text: string }[] = await (
    await backend.request('/development/outbox.json')
  ).json()
  const { phone } = leads.get(clueId)!
  // Looked up by the end of the recipient, so that a prefix before the phone number doesn't
  // matter. The text must name both the centre and the consultant.
  expect(sent.find(one => one.to.endsWith(phone))!.text).toContain('杭州交付中心的销售顾问陈立')
})

test('a buyer whom a region calls by now is not taken up again by the store that gave him up', async () => {
  const { id, name, phone } = leads.find(
    one => one.ownerId === chen.member.id && one.stage === api.stages.failed,
  )!
  // Puts the buyer's phone on an open regional lead. From then on the region is in charge of him,
  // and even the consultant who owns the failed lead can't revive it.
  regionalLeads.update(regionalLeads.find(isOpenLead)!.id, { phone })
  const takeUp = chen(api.activationClue, { clueNumber: String(id) })
  expect(await refusal(takeUp)).toBe(`客户${name}已由区域销售跟进`)
})
