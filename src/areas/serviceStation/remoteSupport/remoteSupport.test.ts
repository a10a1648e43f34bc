/*
 * Runs the remote-support pages and the call to an expert against the test server, with a played
 * plugin in place of the phone's. `plugin` installs the answers and hands back the commands it
 * receives, `call` starts a call to one fixed expert, and `count` tells how many call orders the
 * server holds. Tests take the count first and compare it afterwards, so they don't depend on how
 * many orders exist. Failures come from `breakDown` and `intercept`, and what the user is told is
 * read from `shownToast`. An engineer is signed in before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  collaborateDtail,
  collaborateList,
  evaluationEngineer,
  onlineStatuses,
  type Expert,
} from '@/api/serviceStation/remoteSupport'
import { standIns } from '@/device/nativePlugin'
import { simulate } from '@/device/platform'
import { loading, shownToast } from '@/runtime/feedback'
import { resendNotes } from '@/services/lateNotes'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { experts } from '@server/serviceStation/remoteSupport/experts'
import { breakDown, intercept, person, refused, signInAs } from '@server/testing'
import ServiceOrders from './associationOrder.vue'
import Departments from './deptTreeList.vue'
import CollaborationRecords from './collaborationRecord.vue'
import { CreateCollaborationOrder, patience } from './expertCall'
import ExpertDetail from './expertDetail.vue'
import Experts from './expertList.vue'
import { criteriaOf, durationText, expertiseLabels, overviewMinutes } from './labels'
import DepartmentExperts from './organizationExpertList.vue'
import { callCriteria, calledOrder, useSupper } from './supper'
import CollaborationDetail from './recordDetail.vue'
import WorkStatistics from './workStatistics.vue'

// A duration changes to minutes only above 60 seconds, so 60 stays 60秒 while 61 becomes 1分1秒. The
// overview rounds to the nearest minute, with halves going up (90 gives 2, 150 gives 3), but a
// single second still counts as 1 and only 0 gives 0.
test('experts and times read as they should', () => {
  expect(expertiseLabels({ expertise: 'B10,A2' })).toEqual(['办事处6S检查', '驱动桥'])
  expect([0, 60, 61, 3600].map(durationText)).toEqual(['0秒', '60秒', '1分1秒', '60分0秒'])
  expect([0, 1, 61, 90, 150].map(overviewMinutes)).toEqual([0, 1, 1, 2, 3])
})

/** Plays the plugin, which answers 200 by default. Returns the commands that it has got. */
function plugin(answers: Record<string, (text: string) => unknown> = {}) {
  // The array is returned before the plugin has been asked for anything and fills as commands
  // arrive, so read it only after the call. A later `plugin()` starts an array of its own.
  const commands: string[] = []
  standIns.scenenativeplugin = async (_, command, text) => {
    commands.push(command)
    return JSON.stringify((await answers[command]?.(text)) ?? { code: '200' })
  }
  return commands
}
const denied = () => ({ code: 403 })
const caller = { isOnTop: () => true, loading, completed: vi.fn() }
const call = (by = caller) =>
  CreateCollaborationOrder({ userId: 17_001, userName: '顾明远' }, criteriaOf('B', 'B2', '无法上电'), by)
/**
 * One row is enough: `count` reads `total`, and the tests that look at a record need only the
 * first one, which they expect to be the newest call.
 */
const everything = { orderNo: '', status: '' as const, rexperts: '', keyword: '', pageNum: 1, pageSize: 1 }
const count = async () => (await collaborateList(everything)).total

beforeEach(async () => {
  history.replaceState(null, '') // as on another page
  await signInAs(cast.engineer)
})

// Each row gives the platform, the answers that differ from 200, the expected commands, the number
// of orders made and the message. Rows without a message also prove that no toast appears. When
// permission is denied at the check and again on request, the call ends before an order is made.
test.each([
  ['android', {}, 'check-permission call', 1],
  ['ios', {}, 'check-permission login call', 1],
  ['android', { 'check-permission': denied }, 'check-permission permission login call', 1],
  [
    'ios',
    { 'check-permission': denied, permission: denied },
    'check-permission permission',
    0,
    '未获得相机和麦克风权限，请到系统设置中开启',
  ],
] as const)('a call on %s takes the steps $2', async (platform, answers, steps, made, message?: string) => {
  simulate({ platform })
  const [commands, before] = [plugin(answers), await count()]
  await call()
  expect([commands.join(' '), (await count()) - before, shownToast.value?.message]).toEqual([
    steps,
    made,
    message,
  ])
})

// The pressed button must match the figures on show, so it changes only once the month has loaded.
test('figures whose month failed to load stay under their own period, and another tap tries again', async () => {
  const page = await mountPage(WorkStatistics)
  const [today, month] = page.findAll('[aria-pressed]')
  const chosen = () => [today, month].map(one => one.attributes('aria-pressed'))
  // Without a count the breakdown lasts until `recover` is called, so the first tap fails and the
  // second succeeds.
  const recover = breakDown(/wholeOverview/)
  await month.trigger('click')
  // Waiting for the message ensures that the request has failed before the buttons are compared.
  // Checked earlier, they would look right in any case.
  await expect.poll(() => shownToast.value?.message).toBe('网络超时')
  expect(chosen()).toEqual(['true', 'false'])
  recover()
  await month.trigger('click')
  await expect.poll(chosen).toEqual(['false', 'true'])
})

test('the records show what has become of a call since', async () => {
  plugin()
  const page = await mountPage(CollaborationRecords)
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(0)
  // The card is looked up anew each time, because the list may be rendered again after the switch
  // of apps.
  const first = () => page.get('article').text()
  expect(first()).not.toContain('顾明远')
  await call()
  // The call was made outside the page, so the page learns of it only by loading again when the
  // user returns.
  await switchApps()
  await expect.poll(first).toContain('顾明远')
})

test('another expert is told what is wrong with the truck, not which model it is', async () => {
  const { list } = await collaborateList(everything)
  const { assistOrderDto } = await collaborateDtail({ id: list[0].id })
  // Opening the record is what fills `calledOrder`. The value arrives with the loaded detail,
  // hence the polling.
  await mountPage(CollaborationDetail, { id: String(list[0].id), extCode3: '' })
  await expect.poll(() => calledOrder.get()?.faultDescription).toBe(assistOrderDto.zzrtsFaultphe)
})

test('a second tap starts nothing, but a silent plugin locks for a while only', async () => {
  const before = await count()
  // This promise never settles, so the first call hangs at its permission check and keeps the
  // lock. That is also why the call is not awaited.
  plugin({ 'check-permission': () => new Promise(() => {}) })
  void call()
  // The plugin answers again from here on, so if the second call makes no order, the lock is the
  // reason and not the silence.
  plugin()
  await call()
  expect(await count()).toBe(before)
  // Moves the clock on by exactly `patience`, at which the lock has expired. Of the two calls that
  // then start together only one gets through, hence one order more.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + patience)
  await Promise.all([call(), call()])
  expect(await count()).toBe(before + 1)
})

test('a completed call is rated once, by its caller, though its record comes late', async () => {
  // Only the first attempt to store the record fails, so the resend below succeeds.
  breakDown(/createCallRecoad/, 1)
  plugin({
    call: text => ({
      psConferenceId: 'PS1',
      callState: 1,
      callModel: JSON.parse(text),
      continuedDuration: 90,
    }),
  })
  await call()
  // `completed` must wait until the record is stored, because it passes on the record number that
  // a rating needs.
  expect([shownToast.value?.message, caller.completed.mock.calls.length]).toEqual(['网络超时', 0])
  resendNotes() // as when the user is back
  await vi.waitUntil(() => caller.completed.mock.calls.length)
  const rating = {
    assistRecordNumber: caller.completed.mock.calls[0][0],
    opinionDesc: '',
    supportValidScore: 5,
    serviceAttitudeScore: '' as const,
  }
  // The other person tries before the call is rated. Afterwards, the refusal could also come from
  // the existing rating.
  await refused(person(cast.serviceAdvisor)(evaluationEngineer, rating), '协作单不存在')
  await evaluationEngineer(rating)
  await refused(evaluationEngineer(rating), '该通话已评价')
})

test('a session that ends before a call is told as that', async () => {
  plugin()
  const ended = { code: 101022, causeMessage: '您的账号已在其他设备登录' }
  // Returning undefined lets the other requests through to the test server.
  intercept(url => (url.includes('createCollaboration') ? Response.json(ended, { status: 401 }) : undefined))
  await call()
  expect(shownToast.value?.message).toBe(ended.causeMessage)
})

test('no expert is rung for a user who has left while the call was prepared', async () => {
  const commands = plugin()
  let looks = 0
  // `isOnTop` is true at the first look and false from the second, as if the user had left in
  // between. The call therefore gets through the permission check but never sends the `call`
  // command.
  await call({ ...caller, isOnTop: () => ++looks < 2 })
  expect(commands).toEqual(['check-permission'])
})

test('a call to a busy expert is noted, though late', async () => {
  breakDown(/modifyBusyStatus/, 1)
  plugin()
  await call()
  const calls = async () => (await collaborateList(everything)).list[0].zzrtsCount
  // The call itself has succeeded although its note failed, so the record exists with a count of 0
  // until the note is sent again.
  expect(await calls()).toBe(0)
  resendNotes() // as when the user is back
  await vi.waitUntil(async () => (await calls()) === 1)
})

test('a call is about the chosen service order also after the phone has ended the app', async () => {
  const orders = await mountPage(ServiceOrders)
  await expect.poll(() => orders.findAll('article').length).toBeGreaterThan(0)
  await orders.get('article h3, article header').trigger('click')
  const fault = '[placeholder=请输入描述]'
  await (await mountPage(Experts, { falg: 'true' })).get(fault).setValue('行驶中报电机超速')
  await endApp()
  // The store lives in memory only. What the page shows afterwards must come from `calledOrder`
  // and `callCriteria`, which are kept in storage.
  useSupper().$reset() // as at each start of the app
  const experts = await mountPage(Experts, { falg: 'true' })
  expect(experts.get<HTMLTextAreaElement>(fault).element.value).toBe('行驶中报电机超速')
  const { orderNo } = calledOrder.get()!
  expect(experts.text()).toContain(orderNo)
  plugin()
  await call()
  // `call` passes no order number, so the one in the new record can only come from the stored
  // order.
  expect((await collaborateList(everything)).list[0].srvordId).toBe(orderNo)
})

test('a company without expert departments is said to have none', async () => {
  // Every request gets an empty list, whatever its address.
  intercept(() => Response.json({ code: 200, data: [] }))
  const page = await mountPage(Departments)
  await page.shows('暂无相关纪录')
})

// The chosen department's experts are held only in the `supper` store, so a page opened without
// them has nothing to list.
test('after a restart, the experts of a department say where to choose it again', async () => {
  expect((await mountPage(DepartmentExperts)).text()).toContain('请在“更多专家”中重新选择部门')
})

test('what an expert must be told is missed before the camera is asked for', async () => {
  const commands = plugin()
  // The second-level type is left empty. The complaint must come before any command reaches the
  // plugin, hence the empty list of commands.
  callCriteria.set(criteriaOf('B', '', '无法上电'))
  useSupper().enpextList = [experts[0]]
  await (await mountPage(DepartmentExperts)).tap('AR呼叫')
  expect([shownToast.value?.message, commands]).toEqual(['请选择二级类型', []])
})

test('a second search for an expert of the department finds him, too', async () => {
  useSupper().enpextList = ['顾明远', '沈立群'].map(userName => ({ userName, expertise: '' }) as Expert)
  const page = await mountPage(DepartmentExperts)
  // If the second search looked only through the results of the first, 沈立群 would already be
  // filtered out.
  for (const name of ['顾', '沈']) {
    await page.get('input').setValue(name)
    await page.get('input').trigger('keypress', { keyCode: 13 })
  }
  expect(page.text()).toContain('沈立群')
})

const { busy, idle } = onlineStatuses
/**
 * Changes the server's own record while the app is in the background, so that a page shows the new
 * status only if it asks again.
 */
const becomesFree = (expert: Expert) => switchApps(() => void (expert.onlineStatus = idle))

test('an expert who was busy is free by the next look at his page', async () => {
  const expert = experts.find(one => one.onlineStatus === busy)!
  const page = await mountPage(ExpertDetail, { id: String(expert.userId) })
  await page.shows('忙碌')
  await becomesFree(expert)
  await page.shows('空闲')
})

test('a department that is chosen later has its experts as they are by then', async () => {
  const expert = experts.find(one => one.onlineStatus === busy)!
  const page = await mountPage(Departments)
  await page.shows(expert.departmentName)
  // The status changes after the departments are on show but before one is tapped. Since `expert`
  // is the changed record itself, the final comparison fails if the list still holds the busy
  // status.
  await becomesFree(expert)
  for (const name of [expert.departmentName, expert.firstDeptName!, expert.secondDeptName!])
    await page.tap(name)
  expect(useSupper().enpextList).toContainEqual(expert)
})
