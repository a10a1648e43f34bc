/*
 * Checks the task form without a page: the order in which missing fields are reported, how people
 * and departments change together, and what a stored task looks like when it is sent back.
 */
import { expect, it } from 'vitest'
import { taskChecks, type TaskRecord } from '@/api/task'
import { firstWrong } from '@/utils/checks'
import { bodyOf, choosePeople, formOf, newForm, removePerson, undertakersOf } from './taskForm'

const person = (id: number, deptId: number) => ({
  id,
  name: `员工${id}`,
  avator: `${id}.png`,
  deptId,
  deptName: `部门${deptId}`,
})

it('says what is missing, one after another', () => {
  const form = newForm()
  const said: string[] = []
  const fill = [
    () => (form.projectName = '回访'),
    () => (form.checkDate = '2027-01-01'),
    () => (form.projectBelongName = '重点工作'),
    () => choosePeople(form, 'missionLeader', [person(1, 5)]),
    () => choosePeople(form, 'supervisor', [person(2, 5)]),
    () => (form.projectStartDeptName = '服务部'),
    () => choosePeople(form, 'mainOwner', [person(3, 5)]),
    () => (form.projectDesc = '逐一回访'),
  ]
  // Each round reads the first complaint before it fills that field, so the steps have to follow
  // the order of the checks.
  for (const step of fill) {
    said.push(firstWrong(taskChecks(form))!)
    step()
  }
  expect(said).toEqual([
    '请输入任务名称',
    '请选择考核日期',
    '请选择任务类型',
    '请选择任务下达人',
    '请选择任务督办人',
    '请选择发起部门',
    '请选择主责任人',
    '请输入任务内容',
  ])
  expect(firstWrong(taskChecks(form))).toBeUndefined()
})

it('takes one department of a name away with a person, and the undertakers from the server once', () => {
  const form = newForm()
  const people = [person(1, 5), person(2, 6), person(3, 5)]
  choosePeople(form, 'mainOwner', people)
  // The departments are 5, 6, 5. Removing the third person takes away the first 5, which leaves 6,
  // 5.
  removePerson(form, 'mainOwner', people[2])
  // Assigned directly and not through `choosePeople`, so the departments of the main owners stay.
  // The second person 8 is dropped.
  Object.assign(form.people, undertakersOf([person(8, 5), person(9, 5), person(8, 5)]))
  // A role without people is sent as a list with one empty text, because splitting an empty text
  // gives that.
  expect(bodyOf(form)).toMatchObject({
    mainOwner: ['1', '2'],
    mainOwnerName: '员工1,员工2',
    mainOwnerDeptIds: '6,5',
    mainOwnerDeptNames: '部门6,部门5',
    undertakeUserId: '8,9',
    directOwner: [''],
    directOwnerId: '',
  })
})

it('sends back what a stored task came with, pictures included, and asks for no date again', () => {
  // Has no weight, so the default of 3 is expected below.
  const stored = {
    projectName: '回访',
    projectStartDept: '612',
    mainOwnerDeptAll: '服务部,销售部',
    confirmationDate: 1,
    mainOwnerList: [{ leaderUserId: 1, leaderUserName: '林晓航', leaderUserUrl: 'lin.png' }],
  } as TaskRecord
  expect(bodyOf(formOf(stored))).toMatchObject({
    projectName: '回访',
    projectStartDeptId: '612',
    mainOwnerDeptNames: '服务部,销售部',
    confirmationDate: 0,
    weight: 3,
    mainOwner: ['1'],
    mainOwnerUrl: 'lin.png',
  })
})
