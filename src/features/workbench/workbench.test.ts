import { expect, test, vi } from 'vitest'
import { getMyTaskList } from '@/api/task'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import Workbench from './workbench.vue'

test('the last known tasks hold their place until the present ones are there', async () => {
  await signInAs(cast.serviceAdvisor)
  const seen = await mountPage(Workbench)
  await seen.shows('今日任务')
  intercept(url => (url.includes(getMyTaskList.path) ? new Promise(() => {}) : undefined))
  expect((await mountPage(Workbench)).text()).toContain('今日任务')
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
