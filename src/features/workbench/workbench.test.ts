import { expect, test, vi } from 'vitest'
import { getMyTaskList, taskStatuses } from '@/api/task'
import { EventBus } from '@/runtime/emitter'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { allAnswered, intercept, signInAs } from '@server/testing'
import Workbench from './workbench.vue'

test('the last known tasks hold their place until the present ones are there', async () => {
  await signInAs(cast.serviceAdvisor)
  const seen = await mountPage(Workbench)
  await seen.shows('今日任务')
  intercept(url => (url.includes(getMyTaskList.path) ? new Promise(() => {}) : undefined))
  expect((await mountPage(Workbench)).text()).toContain('今日任务')
})

test('overdue tasks stay when the request for them is lost', async () => {
  await signInAs(cast.serviceAdvisor)
  const status = taskStatuses.overdue
  const [overdue] = (await getMyTaskList({ type: 'MY_DIRECT', status, pageNum: 1, pageSize: 1 })).list
  const seen = await mountPage(Workbench)
  await seen.shows(overdue.projectName)
  intercept((_, { body }) => {
    if (String(body).includes(`"status":${status}`)) throw new TypeError('Failed to fetch')
  })
  EventBus.emit('myBenchRefresh')
  await allAnswered()
  expect(seen.text()).toContain(overdue.projectName)
})

test('a task whose type the server leaves out shows its name alone', async () => {
  await signInAs(cast.serviceAdvisor)
  const list = [{ projectId: 1, projectName: '回访老客户' }]
  intercept(url => (url.includes(getMyTaskList.path) ? Response.json({ list }) : undefined))
  const seen = await mountPage(Workbench)
  await seen.shows('回访老客户')
  expect(seen.text()).not.toContain('【')
})

test('tasks are asked for only where the workbench has a card for them', async () => {
  const asked = vi.fn()
  intercept(url => void (url.includes(getMyTaskList.path) && asked()))
  await signInAs(cast.socialEngineer)
  const seen = await mountPage(Workbench)
  await seen.shows('我的待办')
  expect(asked).not.toHaveBeenCalled()
  await signInAs(cast.serviceAdvisor) // whose workbench has the card
  await seen.shows('今日任务')
})
