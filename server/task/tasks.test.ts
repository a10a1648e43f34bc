import { expect, it } from 'vitest'
import {
  addIm,
  addTask,
  approveIm,
  cancelCollect,
  createCollect,
  getMyTaskList,
  getTaskDetail,
  imStatuses,
  imTypes,
  taskStatuses,
  updateTask,
  type ImStatus,
  type ImType,
  type TaskBody,
} from '@/api/task'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { person, phoneOf, refused, todosOf } from '@server/testing'
import { tasks } from './records'
import { bodyWith } from './testing'

const lin = person(cast.serviceAdvisor)
const wu = person(cast.stationManager)
const supervisor = person(cast.supervisor)
const namesake = person(cast.namesake)

let created = 0
/** A new task that Wu hands out and for which Lin is responsible. */
async function newTask(changes: Partial<TaskBody> = {}) {
  const projectName = `任务 ${++created}`
  const body = bodyWith(
    { missionLeader: wu.member, supervisor: supervisor.member, mainOwner: lin.member },
    { projectName, ...changes },
  )
  await wu(addTask, body)
  const { list = [] } = await wu(getMyTaskList, {
    projectName,
    pageNum: 1,
    pageSize: 500,
    includeChildren: 'YES',
  })
  return { body, projectId: list.find(one => one.projectName === projectName)!.projectId }
}

const ask = (projectId: number, imType: ImType, delayDate = '', who = lin) =>
  who(addIm, {
    imType,
    delayDate,
    imContent: '原因',
    imStatus: 2,
    applyImContent: '',
    bizId: String(projectId),
    bizType: 1,
  })
const pendingOf = async (projectId: number) =>
  (await lin(getTaskDetail, { projectId })).approvalPendingIms!.map(({ imId }) => imId)
/** The supervisor decides about the request that has waited longest. */
async function decide(projectId: number, imStatus: ImStatus = imStatuses.passed, imContent = '') {
  const [imId] = await pendingOf(projectId)
  await supervisor(approveIm, { imId, imContent, imStatus })
}

it('is starred for whoever has done so, until he takes that back', async () => {
  const { projectId } = await newTask()
  const isStarred = (who: typeof lin) =>
    who(getMyTaskList, { collect: 1, pageNum: 1, pageSize: 500 }).then(({ list = [] }) =>
      list.some(one => one.projectId === projectId),
    )
  const starred = () => Promise.all([lin, wu].map(isStarred))
  for (const who of [lin, wu]) await who(createCollect, { projectId })
  expect(await starred()).toEqual([true, true])
  await lin(cancelCollect, { projectId })
  expect(await starred()).toEqual([false, true])
  const shown = await Promise.all([lin, wu].map(who => who(getTaskDetail, { projectId })))
  expect(shown.map(one => one.collect)).toEqual([0, 1])
})

it('tells at once whom a message mentions', async () => {
  const { projectId } = await newTask()
  const pushes = await phoneOf(lin)
  const say = (imContent: string, imAccountIds: string) =>
    wu(addIm, { imContent, imType: imTypes.message, bizId: projectId, imAccountIds })
  await say('都看看', '')
  await say('@林 今天能完成吗', `${lin.member.id},${supervisor.member.id}`)
  await expect.poll(() => pushes.slice(1)).toEqual([`${wu.member.name}：@林 今天能完成吗`])
})

it('lets only the supervisor decide, and each request only once', async () => {
  const { projectId } = await newTask()
  await ask(projectId, imTypes.close)
  const [imId] = await pendingOf(projectId)
  const decision = { imId, imContent: '同意', imStatus: imStatuses.passed }
  await refused(namesake(approveIm, decision), '只有任务的督办人可以审批')
  const pushes = await phoneOf(lin)
  await supervisor(approveIm, decision)
  await expect.poll(() => pushes.at(-1)).toMatch(/^任务 \d+ 已通过$/)
  await refused(supervisor(approveIm, decision), '该申请已处理')

  const task = await lin(getTaskDetail, { projectId })
  expect(task).toMatchObject({ status: 2, projectProgress: 1, approvalPendingIms: [] })
  expect(task.imChangeHistorys!.map(({ imType, createName }) => [imType, createName])).toEqual([
    [imTypes.created, '吴志强'],
    [imTypes.close, '林晓航'],
    [imTypes.decision, '赵敏'],
  ])
  expect(task.imChangeHistorys!.at(-1)).toMatchObject({ imStatus: imStatuses.passed, imContent: '同意' })
})

it('lists a task that was handed over or opened again as new work of whoever gets it', async () => {
  setClock('2098-12-01 09:00')
  const { projectId, body } = await newTask()
  const came = async (who: typeof lin) => (await todosOf(who, body.projectName)).map(one => one.submitTime)
  setClock('2098-12-20 10:00')
  await wu(updateTask, { ...body, mainOwner: [lin, namesake].map(one => String(one.member.id)), projectId })
  expect(await came(namesake)).toEqual(['2098-12-20 10:00'])
  expect(await came(lin)).toEqual(['2098-12-01 09:00'])

  setClock('2098-12-24 11:00')
  for (const imType of [imTypes.close, imTypes.reopen]) {
    await ask(projectId, imType)
    await decide(projectId)
  }
  expect(await came(lin)).toEqual(['2098-12-24 11:00'])
})

it.each([
  [imStatuses.passed, '已通过'],
  [imStatuses.rejected, '已驳回'],
])('tells the supervisor how he has decided: %s', async (imStatus, statusDesc) => {
  const { projectId, body } = await newTask()
  await ask(projectId, imTypes.close)
  await decide(projectId, imStatus, '看过了')
  expect(await todosOf(supervisor, body.projectName, 'MY_FINISH')).toMatchObject([{ statusDesc }])
})

it('lists the task that was finished last first, also on the same day', async () => {
  const finished = [await newTask(), await newTask()]
  for (const [hour, { projectId }] of finished.entries()) {
    setClock(`2098-12-24 1${hour}:00`)
    await ask(projectId, imTypes.close)
    await decide(projectId)
  }
  const list = await todosOf(lin, '任务 ', 'MY_FINISH')
  expect(list.slice(0, 2).map(one => one.title)).toEqual(
    finished.map(one => one.body.projectName).toReversed(),
  )
})

it('lists each request about a task by itself, also once somebody else decides', async () => {
  const { projectId, body } = await newTask()
  const times = ['2098-12-24 11:00', '2098-12-20 10:00']
  for (const time of times) {
    setClock(time)
    await ask(projectId, imTypes.changeDate, `2099-03-${time.slice(8, 10)}`)
  }
  setClock('2098-12-28 12:00')
  await wu(updateTask, { ...body, supervisor: [String(namesake.member.id)], projectId })
  const todos = await todosOf(namesake, body.projectName, 'MY_ALL')
  expect(todos.map(one => one.submitTime)).toEqual(times)
})

it('counts a task as finished in time when that was asked for in time, however late it is decided', async () => {
  const { projectId } = await newTask()
  setClock('2099-01-31 18:00')
  await ask(projectId, imTypes.close)
  setClock('2099-02-03 09:00')
  await decide(projectId)
  expect((await lin(getTaskDetail, { projectId })).status).toBe(taskStatuses.finished)
})

it.each([
  ['a later date', [imTypes.changeDate], imStatuses.passed, { status: 1, checkDate: '2099-03-01' }],
  ['a rejected one', [imTypes.changeDate], imStatuses.rejected, { status: 1, checkDate: '2099-01-31' }],
  ['cancelling', [imTypes.cancel], imStatuses.passed, { status: 8 }],
  [
    'opening again',
    [imTypes.cancel, imTypes.reopen],
    imStatuses.passed,
    { status: 1, checkDate: '2099-03-01' },
  ],
])('changes a task as it was asked for: %s', async (_, requests, imStatus, outcome) => {
  const { projectId } = await newTask()
  for (const imType of requests) {
    await ask(projectId, imType, '2099-03-01')
    await decide(projectId, imStatus)
  }
  expect(await lin(getTaskDetail, { projectId })).toMatchObject(outcome)
})

it('ends what still waits with the task, which then takes nothing but opening again', async () => {
  const { body, projectId } = await newTask()
  await ask(projectId, imTypes.changeDate)
  await ask(projectId, imTypes.cancel, '', wu)
  const [change, cancel] = await pendingOf(projectId)
  const pushes = await phoneOf(lin)
  await supervisor(approveIm, { imId: cancel, imContent: '', imStatus: 2 })
  await expect.poll(() => pushes.at(-1)).toBe(`${body.projectName} 已结束`)
  expect(await pendingOf(projectId)).toEqual([])
  await refused(supervisor(approveIm, { imId: change, imContent: '', imStatus: 2 }), '该申请已处理')
  await refused(ask(projectId, imTypes.close), '任务已结束，只能重开')
  await refused(ask(projectId, imTypes.decision), '不支持该申请')
  expect(await todosOf(lin, body.projectName, 'MY_ALL')).toEqual([])
  const list = await todosOf(supervisor, body.projectName, 'MY_FINISH')
  expect(list.map(one => one.bizTypeDesc)).toEqual(['任务审批', '任务审批'])
})

it('counts a cancelled sub-task neither as done nor as work', async () => {
  const { projectId } = await newTask()
  const children = [await newTask({ parentId: projectId }), await newTask({ parentId: projectId })]
  await ask(children[0].projectId, imTypes.cancel)
  await decide(children[0].projectId)
  expect(await lin(getTaskDetail, { projectId })).toMatchObject({ subTask: '子任务 0/1', projectProgress: 0 })
})

it('asks anew for a date that has been edited, and refuses the form that shows the former one', async () => {
  const { body, projectId } = await newTask({ confirmationDate: 1 })
  const [former] = await pendingOf(projectId)
  await wu(updateTask, { ...body, projectId, checkDate: '2099-05-05', confirmationDate: 0 })
  const confirm = (imId: number) => lin(approveIm, { imId, imStatus: 2, imContent: '' })
  await refused(confirm(former), '任务已修改，请核对后再审批')
  const { approvalPendingIms } = await lin(getTaskDetail, { projectId })
  expect(approvalPendingIms).toMatchObject([{ delayDate: '2099-05-05' }])
})

it('has the date confirmed that the supervisor has granted since, and none of a task that has ended', async () => {
  const { body, projectId } = await newTask()
  const edit = (checkDate: string) => wu(updateTask, { ...body, projectId, checkDate, confirmationDate: 1 })
  await ask(projectId, imTypes.changeDate, '2099-03-01')
  await edit('2099-02-01')
  await decide(projectId)
  const { approvalPendingIms } = await lin(getTaskDetail, { projectId })
  expect(approvalPendingIms).toMatchObject([{ imType: imTypes.confirmDate, delayDate: '2099-03-01' }])

  await lin(approveIm, { imId: approvalPendingIms![0].imId, imContent: '', imStatus: 2 })
  await ask(projectId, imTypes.cancel)
  await decide(projectId)
  await edit('2099-02-01')
  expect(await pendingOf(projectId)).toEqual([])
})

it('waits for the date to be confirmed, and counts each person once', async () => {
  const { projectId } = await newTask({ confirmationDate: 1 })
  expect(await lin(getTaskDetail, { projectId })).toMatchObject({ status: 5, confirmationDate: 1 })
  const { id: leaderUserId, name: leaderUserName } = lin.member
  const owner = { leaderUserId, leaderUserName }
  await lin(approveIm, {
    imId: (await pendingOf(projectId))[0],
    imStatus: 2,
    delayDate: '2099-02-02',
    imContent: '',
    applyImContent: '可以完成',
    directOwnerId: '',
    directOwnerName: '',
    directOwnerUrl: '',
    directOwnerList: [owner, owner],
  })
  const task = await lin(getTaskDetail, { projectId })
  expect(task).toMatchObject({ status: 1, checkDate: '2099-02-02', directOwnerList: [owner] })
  expect(task.directOwnerList).toHaveLength(1)
})

it('lets those edit a task who hand it out or see to it, and keeps the departments that the form has no ids for', async () => {
  const departments = { mainOwnerDeptIds: '612,611', mainOwnerDeptNames: '服务部,销售部' }
  const { body, projectId } = await newTask(departments)
  const edited = {
    ...body,
    projectId,
    projectDesc: '新内容',
    mainOwnerDeptIds: '',
    mainOwnerDeptNames: '服务部',
  }
  await refused(namesake(updateTask, edited), 403)
  await supervisor(updateTask, edited)
  expect(tasks.get(projectId)).toMatchObject({
    projectDesc: '新内容',
    departments: [{ id: '612', name: '服务部' }],
  })

  const child = await newTask({ parentId: projectId })
  await refused(wu(updateTask, { ...edited, parentId: child.projectId }), '父任务不能是任务本身或它的子任务')
})

it('lists what is to be done, the most urgent first, before what has ended, the latest first', async () => {
  const ids: number[] = []
  for (const checkDate of ['2099-03-01', '2099-01-01', '2099-02-01', '2099-01-02'])
    ids.push((await newTask({ checkDate })).projectId)
  const [late, ended, urgent, endedLast] = ids
  tasks.update(ended, { end: { how: 'finished', date: '2026-12-01' } })
  tasks.update(endedLast, { end: { how: 'finished', date: '2026-12-02' } })
  const { list = [] } = await wu(getMyTaskList, { projectName: '任务', pageNum: 1, pageSize: 500 })
  const places = list.map(one => one.projectId).filter(id => ids.includes(id))
  expect(places).toEqual([urgent, late, endedLast, ended])
})

it.each(['专项改善', '【专项改善】任务'])(
  'finds a task by its title as the list shows it: %s',
  async projectName => {
    const { projectId } = await newTask({ projectBelongName: '专项改善' })
    const { list = [] } = await wu(getMyTaskList, { projectName, pageNum: 1, pageSize: 500 })
    expect(list.map(one => one.projectId)).toContain(projectId)
  },
)

it('hides the tasks of other organisations', async () => {
  const { projectId } = await newTask()
  await refused(person(cast.salesperson)(getTaskDetail, { projectId }), 404)
})

it.each<[Partial<TaskBody>, string]>([
  [{ projectName: ' ' }, '请输入任务名称'],
  [{ checkDate: '下周' }, '请选择考核日期'],
  [{ supervisor: [''] }, '请选择任务督办人'],
  [{ mainOwner: [String(cast.salesperson.memberId)] }, '请选择主责任人'],
  [{ weight: -1 }, '权重不能小于0'],
])('takes no task that nobody could carry out or close: %j', (changes, message) =>
  refused(newTask(changes), message),
)
