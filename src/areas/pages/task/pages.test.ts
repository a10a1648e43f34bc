/*
 * Mounts the task pages and checks what they show and what they send. The first half mostly goes
 * through `openPage`, which answers requests from a table and records their bodies. The later
 * tests mostly run against the test server's records, where `person` makes calls as a colleague
 * while the page is open. Whoever uses the page has to be signed in before it is mounted, and an
 * interception has to stand by then too, because the pages load their data while they mount.
 */
import { flushPromises } from '@vue/test-utils'
import { range } from 'es-toolkit'
import { beforeEach, expect, it, vi } from 'vitest'
import { h, type Component } from 'vue'
import {
  addIm,
  addTask,
  approveIm,
  getImList,
  getProjectList,
  getTaskDetail,
  getUndertakers,
  imStatuses,
  imTypes,
  taskStatuses,
  updateTask,
  type TaskImRecord,
  type TaskRecord,
} from '@/api/task'
import { shownToast } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { tasks } from '@server/task/records'
import { allAnswered, breakDown, http, intercept, person, signInAs } from '@server/testing'
import AddTask from './addTask.vue'
import AddUser from './addUser.vue'
import ApplyChange from './applyChange.vue'
import ConfirmCheckDate from './confirmCheckDate.vue'
import MessageInfo from './messageInfo.vue'
import PeopleRow from './PeopleRow.vue'
import TaskDetail from './taskDetail.vue'
import { bodyOf, formOf } from './taskForm'
import TaskList from './taskList.vue'

// The default user. Tests that need somebody else sign in again before they mount a page.
beforeEach(() => signInAs(cast.serviceAdvisor))

/**
 * Answers by the last segment of the address. Each gets the parsed body of its request.
 */
type Answers = Record<string, (body: any) => unknown>

/** Opens a page whose server answers like this, and keeps what it was asked. */
async function openPage(view: Component, query: Record<string, string> = {}, answers: Answers = {}) {
  // The bodies under each name, in the order of their arrival. A name that was never asked for has
  // no entry, not an empty list.
  const asked: Record<string, any[]> = {}
  intercept(async (url, { body }) => {
    const name = url.split('/').at(-1)!
    // A request without a body counts as `{}`, so answers can destructure it.
    const params = JSON.parse(String(body ?? '{}'))
    ;(asked[name] ??= []).push(params)
    // A name without an answer gets `{}`. An answer that throws or rejects makes the request
    // itself fail, as if the connection were lost.
    return Response.json((await answers[name]?.(params)) ?? {})
  })
  const page = await mountPage(view, query)
  const tap = async (name: string) => {
    // Takes the first match in the page, so tapping the same name twice can reach two different
    // buttons once the first one is gone.
    const found = page
      .findAll('button, [role=tab]')
      .find(one => one.text() === name || one.attributes('aria-label') === name)
    // Without this, a misspelt or missing button would fail only later, at an expectation that
    // doesn't tell why.
    if (!found) throw new Error(`no button "${name}"`)
    await found.trigger('click')
    await flushPromises()
  }
  return { page, asked, tap }
}

/**
 * A starred task that is under way, unless `changes` say otherwise, since they are spread last.
 */
const task = (projectId: number, changes: Partial<TaskRecord> = {}) => ({
  projectId,
  projectName: `任务${projectId}`,
  projectBelongName: '重点工作',
  status: 1,
  collect: 1,
  ...changes,
})

it('shows starred tasks in two sections, and drops one without its star', async () => {
  const { page, asked, tap } = await openPage(
    TaskList,
    { status: '重要', type: 'MY_DIRECT' },
    {
      // Each section makes its own request, told apart by `statusIds`: 1, 3 and 5 fill the open
      // one, the other request fills the finished one.
      getMyTaskList: ({ statusIds }) => ({
        list: statusIds === '1,3,5' ? [task(1)] : [task(2, { status: 4 })],
      }),
    },
  )
  // Reads the headings anew at each call, as they change with every star that is taken away.
  const texts = () => page.texts('h2')
  expect(texts()).toEqual(['未完成', '【重点工作】任务1', '已完成', '【重点工作】任务2 延期'])
  // The first star is that of task 1. Its section heading goes with it, so the next tap reaches
  // task 2.
  await tap('取消收藏')
  expect(texts()).toEqual(['已完成', '【重点工作】任务2 延期'])
  await tap('取消收藏')
  expect(page.text()).toContain('暂无任务')
  // Still the two requests of the two sections: dropping a task did not load the lists again.
  expect(asked.getMyTaskList).toHaveLength(2)
  expect(asked.getMyTaskList[0]).not.toHaveProperty('type')
})

it('shows what was searched for last, and asks again after a failure', async () => {
  // The empty function only satisfies the compiler. The promise below replaces it at once, since
  // its executor runs synchronously.
  let answerLate = () => {}
  const late = new Promise<void>(resolve => (answerLate = resolve))
  const { page } = await openPage(
    TaskList,
    { status: '分配给我的', type: 'MY_DIRECT' },
    {
      async getMyTaskList({ projectName }) {
        // This search stays unanswered until the test calls `answerLate`, whereas the next one
        // fails at once.
        if (projectName === '慢') await late
        if (projectName === '坏') throw new Error('no network')
        return { list: projectName ? [task(1, { projectName })] : [] }
      },
    },
  )
  const search = async (text: string) => {
    await page.get('input').setValue(text)
    await page.get('.search-box button').trigger('click')
    await flushPromises()
  }
  await search('坏')
  expect(page.text()).toContain('加载失败重试')
  await search('慢')
  await search('快')
  // The answer to the older search arrives after that to the newer one and must not replace it.
  answerLate()
  await flushPromises()
  expect(page.texts('article h2')).toEqual(['【重点工作】快'])
})

/**
 * `me` stands for the signed-in user and `other` for a colleague. Their ids are their positions, 0
 * and 1.
 */
const [me, other] = ['林晓航', '赵敏'].map((leaderUserName, index) => ({
  leaderUserId: index,
  leaderUserName,
}))
/**
 * A pending request for a later date, which the tests below spread and vary.
 */
const request = {
  imId: 5,
  imType: imTypes.changeDate,
  createName: '陈立',
  createDate: '01-02',
  imContent: '',
  delayDate: '01-09',
}

const dateRequest = { ...request, imType: imTypes.confirmDate }

// Each case gives the changes to the task, the list it was opened from and the buttons expected.
// Only the first of several supervisors may decide, and a date that waits for confirmation leaves
// no other action to a reader.
it.each([
  ['supervisor', { supervisorList: [me], approvalPendingIms: [request] }, '', ['编辑', '审批', '申请变更']],
  ['second supervisor', { supervisorList: [other, me], approvalPendingIms: [request] }, '', ['申请变更']],
  [
    'reader, before the date is confirmed',
    { approvalPendingIms: [dateRequest, request] },
    '',
    ['确认考核日期'],
  ],
  ['issuer', { missionLeaderList: [me] }, '', ['编辑', '申请变更']],
  [
    'reader of a task that its supervisor created',
    { supervisor: [7], createBy: 7 },
    '1',
    ['编辑', '申请变更'],
  ],
  ['reader from the own list', {}, '我督办的', ['编辑', '申请变更']],
  ['reader from another list', {}, '分配给我的', ['申请变更']],
])('offers what there is to do: %s', async (_, changes, status, offered) => {
  const query = { projectId: '3', status }
  const { page } = await openPage(TaskDetail, query, { getTaskDetail: () => task(3, changes) })
  const buttons = page.texts('button')
  const actions = ['编辑', '审批', '确认考核日期', '申请变更']
  // Filtering `actions` fixes the order, so the expected buttons have to be listed in that order
  // too, wherever they stand on the page.
  expect(actions.filter(name => buttons.includes(name))).toEqual(offered)
  // The text of the request appears just where it can be decided. The second supervisor sees
  // neither, though the request is pending.
  expect(page.text().includes('请审批')).toBe(offered.includes('审批'))
})

it('sends a mention with the ids of those who are still named, and all but the first member for everybody', async () => {
  // The ids are 1, 2 and 3. 赵敏 is the first member, whom a message to everybody leaves out.
  const members = ['赵敏', '陈立', '周宁'].map((leaderUserName, index) => ({
    leaderUserId: index + 1,
    leaderUserName,
  }))
  const { page, asked, tap } = await openPage(
    { render: () => h(MessageInfo, { projectId: '25' }) },
    {},
    { getProjectLeader: () => ({ list: members }) },
  )
  // Replaces the whole text, so mentions that are to survive have to be written again.
  const write = (text: string) => page.get('textarea').setValue(text)
  const choose = (name: string) =>
    page
      .findAll('ul button')
      .find(one => one.text().includes(name))!
      .trigger('click')
  const box = page.get('textarea').element
  await write('你好@')
  // Puts the cursor right behind the @, the third character, where a user would be typing.
  box.setSelectionRange(3, 3)
  await choose('陈立')
  expect(page.find('ul').exists()).toBe(false)
  // Three characters, two for the name and a space: the cursor stands at 6.
  expect(box.selectionStart).toBe('你好@陈立 '.length) // the cursor stands behind the name
  await write('你好@陈立 @')
  await choose('周宁')
  await tap('发送')
  await write('@')
  await choose('所有人')
  await tap('发送')
  // This wipes out the mention of 陈立 that was just chosen, so his id must not be sent with the
  // next one.
  await write('@')
  await choose('陈立')
  await write('@')
  await choose('周宁')
  await tap('发送')
  // The page takes its `projectId` as text but sends `bizId` as a number.
  const message = { imType: 1, bizId: 25 }
  // The first message names members 2 and 3. The second names everybody, which gives the same ids
  // without member 1. The third keeps only 3, as the text no longer names 2.
  expect(asked.addIm).toEqual([
    { ...message, imContent: '你好@陈立 @周宁 ', imAccountIds: '2,3' },
    { ...message, imContent: '@所有人', imAccountIds: '2,3' },
    { ...message, imContent: '@周宁 ', imAccountIds: '3' },
  ])
  expect(page.get('textarea').element.value).toBe('')
})

it('offers everybody only once it knows who that is, and whoever has joined meanwhile', async () => {
  const zhao = { leaderUserId: 1, leaderUserName: '赵敏' }
  const chen = { leaderUserId: 2, leaderUserName: '陈立' }
  // One answer for each request in turn: a failure, one member, then two. A fourth request would
  // find none and fail.
  const answers = [
    () => Promise.reject(new TypeError('Failed to fetch')),
    () => ({ list: [zhao] }),
    () => ({ list: [zhao, chen] }),
  ]
  const { page, tap } = await openPage(
    { render: () => h(MessageInfo, { projectId: '25' }) },
    {},
    { getProjectLeader: () => answers.shift()!() },
  )
  await page.get('textarea').setValue('@')
  // The suggestions open even though the members could not be loaded, but without the choice of
  // everybody.
  expect(page.get('ul').text()).not.toContain('所有人')
  await tap('重试')
  await expect.poll(() => page.get('ul').text()).toContain('所有人')
  // Coming back to the app asks for the members a third time, while the suggestions stay open.
  await switchApps()
  expect(page.get('ul').text()).toContain('陈立')
})

it('says when a message was not sent, and keeps it', async () => {
  const { page, tap } = await openPage(
    { render: () => h(MessageInfo, { projectId: '25' }) },
    {},
    { addIm: () => Promise.reject(new TypeError('Failed to fetch')) },
  )
  // The rejected request counts as unanswered. The text has to stay in the field, or the user
  // would have to write it again.
  await page.get('textarea').setValue('周五交付')
  await tap('发送')
  expect(shownToast.value?.message).toBe('操作失败：没有收到答复')
  expect(page.get('textarea').element.value).toBe('周五交付')
})

it('offers only to open a closed task again, and wants a reason', async () => {
  // The page gets its task as JSON text, the way it travels in an address.
  const closed = JSON.stringify({ status: 4, checkDate: '2027-01-09' })
  const { page, asked, tap } = await openPage(ApplyChange, { projectId: '3', approveInfo: closed })
  expect(page.get('[role=radio][aria-checked=true]').text()).toBe('重开')
  // The option is on the page, as `tap` would throw otherwise, but choosing it must not change the
  // kind of application for a closed task.
  await tap('结项')
  await tap('提交')
  // Without a reason nothing is sent: the list of requests below has a single entry, from the
  // second attempt.
  expect(shownToast.value?.message).toBe('请填写申请说明或原因！')
  await page.get('textarea').setValue('客户要求')
  await tap('提交')
  // `delayDate` repeats the task's own date, and `bizId` stays the text that came with the
  // address.
  expect(asked.addIm).toEqual([
    {
      imType: 12,
      delayDate: '2027-01-09',
      imContent: '客户要求',
      imStatus: 2,
      applyImContent: '',
      bizId: '3',
      bizType: 1,
    },
  ])
})

it('decides a request with a remark', async () => {
  const item = JSON.stringify({ ...request, imContent: '客户要求' })
  // Values of an address are text, so the flag is 'true' and not a boolean.
  const query = { isApprove: 'true', projectId: '3', approveInfo: item }
  const { page, asked, tap } = await openPage(ApplyChange, query)
  expect(page.text()).toContain('调整考核日期说明:')
  await tap('驳回')
  await page.get('textarea').setValue('按原计划')
  await tap('提交')
  // `imContent` now holds the remark of whoever decides, not the applicant's reason that was
  // passed in.
  expect(asked.approveIm).toEqual([{ imId: 5, imContent: '按原计划', imStatus: 3 }])
  expect(shownToast.value?.message).toBe('审批成功')
})

it('tells whoever asked why he was refused', async () => {
  // A decision counts as a refusal in the log unless its `imStatus` is `imStatuses.passed`.
  const refusal = {
    ...request,
    imType: imTypes.decision,
    imStatus: imStatuses.rejected,
    imContent: '按原计划',
  }
  const answers = { getTaskDetail: () => task(3, { imChangeHistorys: [refusal] }) }
  const { page, tap } = await openPage(TaskDetail, { projectId: '3' }, answers)
  await tap('变更信息')
  // The sentence is put together from 由陈立, 驳回 and the full stop, and the remark follows it.
  expect(page.text()).toContain('由陈立驳回。按原计划')
})

it('leaves out the names that the server doesn’t tell', async () => {
  // Has no `createName`, so the sentence starts without 由 and follows the time directly. The cast
  // below covers the fields left out.
  const change = { imId: 1, imType: imTypes.created, createDate: '2026-12-01 09:00:00' }
  const { page, tap } = await openPage(
    TaskDetail,
    { projectId: '3' },
    { getTaskDetail: () => task(3, { imChangeHistorys: [change as TaskImRecord] }) },
  )
  await tap('变更信息')
  expect(page.text()).toContain('09:00创建。')
  // Without the name of its kind, a task's heading must not keep an empty pair of brackets.
  const rows = { list: [task(1, { projectBelongName: undefined })] }
  const list = await openPage(TaskList, {}, { getMyTaskList: () => rows })
  expect(list.page.texts('h2')).toEqual(['任务1'])
})

it('tells of a change without a date', async () => {
  // Both the request and the log entry have a part for the date, which has to vanish together with
  // its 到.
  const change = { ...request, delayDate: undefined }
  const answers = {
    getTaskDetail: () =>
      task(3, { supervisorList: [me], approvalPendingIms: [change], imChangeHistorys: [change] }),
  }
  const { page, tap } = await openPage(TaskDetail, { projectId: '3' }, answers)
  expect(page.text()).toContain('申请延期，请审批')
  await tap('变更信息')
  expect(page.text()).toContain('由陈立变更考核日期。')
})

it('confirms a date with people, and forgets those who were taken out', async () => {
  // The request already has one owner, who is not among those chosen below.
  const pending = { ...request, imContent: '', directOwnerList: [other] }
  const { page, asked, tap } = await openPage(ConfirmCheckDate, {
    approveInfo: JSON.stringify({ approvalPendingIms: [pending] }),
  })
  const [chen, zhou] = ['陈立', '周宁'].map((name, index) => ({ id: 11 + index, name, avator: '' }))
  // The picker is driven by its event, so the test doesn't depend on how employees are looked up.
  const picker = page.findComponent({ name: 'addUser' })
  picker.vm.$emit('submit', [chen])
  // The picker hands over its whole selection again. 陈立 comes twice but must stand on the page
  // once, as a single removal has to be enough.
  picker.vm.$emit('submit', [chen, zhou])
  await flushPromises()
  await tap('删除陈立')
  await tap('提交')
  // `directOwnerId` and `directOwnerName` hold only those newly chosen, here id 12.
  // `directOwnerList` also keeps the owner who was there before.
  expect(asked.approveIm[0]).toMatchObject({
    imId: 5,
    imStatus: 2,
    delayDate: '01-09',
    directOwnerId: '12',
    directOwnerName: '周宁',
    directOwnerList: [other, { leaderUserId: 12, leaderUserName: '周宁' }],
  })
})

it.each([
  ['沟通反馈', '下午三点前回复'],
  ['子任务', '核对回访名单'],
])('what a colleague adds under "%s" is there when the user comes back', async (tab, said) => {
  const supervisor = person(cast.supervisor)
  const { list = [] } = await supervisor(getProjectList, { pageNum: 1, pageSize: 20 })
  // A task without a parent, so that a sub-task can be put below it.
  const { projectId } = list.find(one => !one.parentId)!
  const page = await mountPage(TaskDetail, { projectId: String(projectId) })
  await page.tab(tab).trigger('click')
  await flushPromises()

  // A copy of a stored task is a complete body. Only its parent and its name differ.
  const task = bodyOf({ ...formOf(list[0]), parentId: projectId, projectName: said })
  const message = { imType: imTypes.message, bizId: projectId, imContent: said, imAccountIds: '' }
  await (tab === '子任务' ? supervisor(addTask, task) : supervisor(addIm, message))
  // Proves that the text arrives with the return to the app and was not on the page before.
  expect(page.text()).not.toContain(said)
  await switchApps()
  await page.shows(said)
})

it('whoever reads older messages keeps his place while there is no new one', async () => {
  const { list = [] } = await getProjectList({ pageNum: 1, pageSize: 1 })
  const { projectId } = list[0]
  const write = (imContent: string) =>
    addIm({ imContent, imType: imTypes.message, bizId: projectId, imAccountIds: '' })
  // Gives the talk a message to show, whatever was stored before.
  await write('明天开会')
  const page = await mountPage({ render: () => h(MessageInfo, { projectId: String(projectId) }) })
  await page.shows('明天开会')
  // Set only now, so that the scrolling of the first load doesn't count.
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  await switchApps()
  // Waits for the reload. Otherwise the next expectation could pass just because nothing had
  // arrived yet.
  await allAnswered()
  expect(scroll).not.toHaveBeenCalled()
  // The message is written while the user is away, so the return finds something new.
  await switchApps(() => write('改到后天'))
  await page.shows('改到后天')
  // Compares the elements that `scrollIntoView` was called on: one call, on the last message.
  expect(scroll.mock.contexts).toEqual([page.findAll('li').at(-1)!.element])
})

it('a message that has gone out stands in the talk, though this fails to load again', async () => {
  const { list = [] } = await getProjectList({ pageNum: 1, pageSize: 1 })
  const page = await mountPage({ render: () => h(MessageInfo, { projectId: String(list[0].projectId) }) })
  await page.get('textarea').setValue('下午三点前回复')
  // Only loading the talk fails from here on. Sending still works.
  breakDown(new RegExp(getImList.path))
  await page.tap('发送')
  // The field is emptied once the message has gone out, which tells when to look at the list.
  await expect.poll(() => page.get('textarea').element.value).toBe('')
  expect(page.findAll('li').at(-1)!.text()).toContain('下午三点前回复')
})

it('among many open tasks, the oldest is found as a parent', async () => {
  const open = tasks.all(one => one.orgId === cast.serviceAdvisor.orgId && !one.end)
  // Thirty more open tasks, so a choice that offered just the newest few would miss the oldest.
  for (const index of range(30)) tasks.insert({ ...open[0], projectName: `周报${index}` })
  const page = await mountPage(AddTask)
  // Looked up anew at each use, because the row appears and changes after mounting.
  const row = () => page.row('父任务')
  await expect.poll(row).toBeTruthy()
  await row().trigger('click')
  const choice = () => page.findAll('[role=option]').find(one => one.text().includes(open[0].projectName))
  await expect.poll(choice).toBeTruthy()
  await choice()!.trigger('click')
  await expect.poll(() => row().text()).toContain(open[0].projectName)
})

it('a task can leave its parent again', async () => {
  await signInAs(cast.supervisor)
  const supervisor = person(cast.supervisor)
  const { list = [] } = await supervisor(getProjectList, { pageNum: 1, pageSize: 20 })
  const { projectId: parentId } = list.find(one => !one.parentId)!
  // The parent is set on a copy of the newest task. The copy is then the newest itself, which is
  // why `child` reads the first of the list.
  await supervisor(addTask, bodyOf({ ...formOf(list[0]), parentId, projectName: '核对回访名单' }))
  const child = async () => (await supervisor(getProjectList, { pageNum: 1, pageSize: 1 })).list![0]
  const { projectId } = await child()
  const page = await mountPage(AddTask, { id: String(projectId) })
  const row = () => page.row('父任务')
  // The button that takes the parent away is there only once the stored parent has been loaded.
  await expect.poll(() => row()?.find('button').exists()).toBe(true)
  await row().get('button').trigger('click')
  await page.get('.action-bar button:last-child').trigger('click')
  // The server may tell a missing parent as an empty text or not at all. Both pass.
  await expect.poll(async () => (await supervisor(getTaskDetail, { projectId })).parentId || '').toBe('')
})

it.each([
  ['an application', ApplyChange],
  ['a date', ConfirmCheckDate],
])('no longer offers to decide %s that a colleague has decided', async (_, view) => {
  const supervisor = person(cast.supervisor)
  const newest = async () => (await supervisor(getProjectList, { pageNum: 1, pageSize: 1 })).list![0]
  // `formOf` resets `confirmationDate` to 0, so it is set here to make the new task wait for a
  // decision.
  await supervisor(addTask, bodyOf({ ...formOf(await newest()), confirmationDate: 1 }))
  const { projectId } = await newest()
  const [pending] = (await supervisor(getTaskDetail, { projectId })).approvalPendingIms!
  // Both pages get the pending record itself, with a reason added to it.
  const approveInfo = JSON.stringify({ ...pending, imContent: '客户要求' })
  const page = await mountPage(view, { projectId: String(projectId), isApprove: 'true', approveInfo })
  await page.findAll('textarea').at(-1)!.setValue('按原计划')
  // The colleague decides after the page was opened, so the page still offers what is no longer
  // pending.
  await supervisor(approveIm, { imId: pending.imId, imContent: '', imStatus: imStatuses.passed })
  await page.tap('提交')
  await expect.poll(() => shownToast.value?.message).toBe('该申请已处理')
  await page.shows('已提交或已结束，不能再修改')
  expect(page.find('footer button').exists()).toBe(false)
  // The remark is still in the field, but since it can't be sent any more, going back must not ask
  // about it.
  expect(pressBack(), 'asks about nothing that can still be saved').toBe(false)
})

it('keeps a message that is being written through a look at the other tabs, and a restart', async () => {
  // Opens the same task both times, as the draft has to be found again for it.
  const open = () => openPage(TaskDetail, { projectId: '7' }, { getTaskDetail: () => task(7) })
  const { page, tap } = await open()
  await tap('沟通反馈')
  await page.get('textarea').setValue('明天下午到货')
  await tap('基本信息')
  await tap('沟通反馈')
  expect(page.get('textarea').element.value).toBe('明天下午到货')
  // Ends the app, so the text can't come from the state of the mounted page.
  await endApp()
  const again = await open()
  await again.tap('沟通反馈')
  expect(again.page.get('textarea').element.value).toBe('明天下午到货')
})

it('whoever was asking for the end of a task that a colleague has ended meanwhile can ask for its reopening', async () => {
  // Only the status differs between the two openings.
  const open = (status: TaskRecord['status']) =>
    mountPage(ApplyChange, { approveInfo: JSON.stringify(task(7, { status })) })
  const before = await open(taskStatuses.underWay)
  const closing = before.findAll('[role=radio]').find(one => one.text() === '结项')!
  await closing.trigger('click')
  // The choice to close the task was made but not sent, and must not be restored once the task has
  // ended.
  await endApp()
  const after = await open(taskStatuses.finished)
  expect(after.get('[aria-checked=true]').text()).toBe('重开')
})

it('whoever names another issuer than a colleague has just named is told, but not where both have named the same', async () => {
  // Calls as `wu` go around the page, though he is also the user who is signed in to it.
  const wu = person(cast.stationManager)
  const { projectId } = (await wu(getProjectList, { pageNum: 1, pageSize: 1 })).list![0]
  const stored = () => wu(getTaskDetail, { projectId })
  /** What the employee picker returns for this person. */
  const named = ({ memberId, name }: typeof cast.engineer) => [{ id: memberId, name, avator: '', deptId: 1 }]
  await signInAs(cast.stationManager)
  const page = await mountPage(AddTask, { id: String(projectId) })
  await page.shows('任务下达人')
  const choose = () => page.getComponent(AddUser).vm.$emit('submit', named(cast.engineer))
  choose()

  // The colleague's copy of the task. Saving it changes nothing but the issuer.
  const form = formOf(await stored())
  const store = (people: ReturnType<typeof named>) => {
    form.people.missionLeader = people
    return person(cast.supervisor)(updateTask, { projectId: String(projectId), ...bodyOf(form) })
  }
  // Stored after the page has loaded, so the page's idea of the former issuer is out of date.
  await store(named(cast.secondEngineer))
  await page.tap('提交')
  await expect.poll(() => shownToast.value?.message).toContain('同事刚刚修改了相同的内容')
  // The refused save must not have overwritten the colleague's choice.
  expect((await stored()).missionLeaderList).toMatchObject([{ leaderUserId: cast.secondEngineer.memberId }])

  choose()
  await store(named(cast.engineer)) // the server has stored it already
  await page.tap('提交')
  await expect.poll(() => shownToast.value?.message).toBe('操作成功')
})

it('whoever edits a task that a colleague has given to others meanwhile reads so once he is refused', async () => {
  const wu = person(cast.stationManager)
  const { projectId } = (await wu(getProjectList, { pageNum: 1, pageSize: 1 })).list![0]
  await signInAs(cast.stationManager)
  const page = await mountPage(AddTask, { id: String(projectId) })
  await page.shows('任务下达人')
  // A change that is not saved yet. Without it, the last expectation about going back would prove
  // nothing.
  await page.get('textarea').setValue('本周内完成')
  const others = [cast.supervisor.memberId]
  // Written straight into the records: the user is no longer creator, issuer or supervisor while
  // his page is still open.
  tasks.update(projectId, { createdBy: others[0], missionLeader: others, supervisor: others })
  await page.tap('提交')
  await page.shows('已提交或已结束，不能再修改')
  expect(pressBack()).toBe(false)
})

// The same creator told in three ways, and a colleague who must not be taken for him.
it.each([
  ['number', cast.stationManager.memberId, true],
  ['text', String(cast.stationManager.memberId), true],
  ['name', cast.stationManager.name, true],
  ["colleague's name", cast.engineer.name, false],
])(
  'after a refused save, a task stays open to its creator, whom the server tells by a %s',
  async (_, createBy, isHis) => {
    await signInAs(cast.stationManager)
    const { projectId } = (await getProjectList({ pageNum: 1, pageSize: 1 })).list[0]
    const others = [cast.supervisor.memberId]
    // Takes the other roles from the user, so that only `createBy` can keep the task open to him.
    tasks.update(projectId, { missionLeader: others, supervisor: others })
    intercept(async (url, call) => {
      if (url.includes(updateTask.path)) return Response.json({ message: '系统维护中' }, { status: 400 })
      // Returning nothing lets the request through to the test server.
      if (!url.includes(getTaskDetail.path)) return
      // The real answer with only the creator replaced.
      return Response.json({ ...JSON.parse(await (await http(url, call)).text()), createBy })
    })
    const page = await mountPage(AddTask, { id: String(projectId) })
    await page.shows('任务下达人')
    await page.tap('提交')
    await page.shows('系统维护中')
    // After the refusal the page looks the task up again. Its buttons are settled only once that
    // is answered.
    await allAnswered()
    expect(page.texts('button').includes('提交')).toBe(isHis)
  },
)

it.each([
  ['on a slow line', false],
  ['though their first look-up has failed', true],
])('a task has the undertakers that are found only once it is sent, %s', async (_, isDown) => {
  const wu = person(cast.stationManager)
  const { projectId } = (await wu(getProjectList, { pageNum: 1, pageSize: 1 })).list![0]
  await signInAs(cast.stationManager)
  let answer: (() => void) | undefined
  const { memberId: id, name, orgId: deptId } = cast.secondEngineer
  intercept(url => {
    if (!url.includes(getUndertakers.path)) return
    if (isDown) {
      // Only the first look-up fails. Later ones wait like those on a slow line.
      isDown = false
      return Promise.reject(new TypeError())
    }
    const found = [{ id, name, userUrl: '', deptId, deptName: '服务部' }]
    // Holds the answer back until the test calls `answer`.
    return new Promise(resolve => (answer = () => resolve(Response.json(found))))
  })
  const page = await mountPage(AddTask, { id: String(projectId) })
  await page.shows('主责任人')
  const save = page.findAll('button').findLast(one => one.text() === '提交')!
  // The third row, as `mainOwner` is third in `roles`.
  const mainOwners = page.findAllComponents(PeopleRow)[2]
  // Comes before the picker's event, so that the chosen person is taken for this role.
  mainOwners.vm.$emit('add')
  const chosen = { id: cast.engineer.memberId, name: cast.engineer.name, avator: '', deptId }
  page.getComponent(AddUser).vm.$emit('submit', [chosen])
  await flushPromises()
  // Saves while the undertakers are still unknown.
  await save.trigger('click')
  // Throws as long as no look-up is waiting, which makes `waitFor` try again. After a failure,
  // this needs the page to ask a second time.
  await vi.waitFor(() => answer!())
  await page.shows('操作成功')
  // The undertaker who was found late is stored, and nobody else.
  expect((await wu(getTaskDetail, { projectId })).undertakeUserList).toMatchObject([{ leaderUserId: id }])
})
