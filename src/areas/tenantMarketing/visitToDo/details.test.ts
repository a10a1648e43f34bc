import { expect, test, vi } from 'vitest'
import { tenantTodoApi } from '@/api/tenantMarketing/crm'
import { visitObj } from '@/features/visits/todos'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { decideApproval, loseAnswer, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantVisits } from '@server/tenantMarketing/visits'
import Details from './details.vue'
import VisitList from './visitList.vue'

/** A to-do whose visit is over, with a conclusion that can be sent. */
async function concludedTodo() {
  await signInAs(tenantCast.officer)
  const { todos, visits } = tenantVisits
  const { id, customerId } = todos.only({ subType: 202 })
  const visitId = visits.find(one => one.customerId === customerId && one.status === 3)!.id
  todos.update(id, { visitId, summary: '在谈' })
  return { id, visitId, open: () => mountPage(Details, { id: String(id) }) }
}

test('a to-do that was settled elsewhere shows its approval', async () => {
  const { id, visitId, open } = await concludedTodo()
  const page = await open()
  const button = await vi.waitUntil(() => page.findAll('button').find(one => one.text() === '提交待办'))

  await tenantTodoApi.visitPendingSubmit({ id, visitId, summary: '已解决', improveNeedDays: 3 })
  await button.trigger('click')
  await page.shows('当前审批人')
  expect(page.text()).not.toContain('提交待办')

  decideApproval('拜访待办', 'reject', { comment: '请附上报价' })
  await (await open()).shows('驳回原因：请附上报价')
})

test.each([
  ['a look at another app', switchApps],
  ['a restart', endApp],
])('a to-do that was settled without an answer shows that after %s', async (_, leave) => {
  const { open } = await concludedTodo()
  let page = await open()
  loseAnswer(new RegExp(tenantTodoApi.visitPendingSubmit.path))
  await page.tap('提交待办')
  await page.shows('网络超时')
  await page.get('textarea').setValue('已解决')
  await leave()
  if (leave === endApp) page = await open()
  await page.shows('当前审批人')
  expect(page.row('结论').text()).toContain('在谈')
  expect(page.texts('button')).not.toContain('提交待办')
})

test('a to-do that was left open overnight is overdue in the morning', async () => {
  vi.setSystemTime('2026-12-16 18:00')
  await signInAs(tenantCast.officer)
  const { id } = tenantVisits.todos.only({ subType: 202 })
  tenantVisits.todos.update(id, { overdueTime: '2026-12-17 23:59:59', formerMemberId: undefined })
  const page = await mountPage(Details, { id: String(id) })
  await page.shows('状态：未完成')
  expect(page.text()).toContain('剩余天数：1 天')
  vi.setSystemTime('2026-12-18 08:00')
  await switchApps()
  await page.shows('状态：已超期')
  expect(page.text()).toContain('超期天数：1 天')
})

test('a chosen visit goes with its to-do, though a search for another one has found none', async () => {
  await signInAs(tenantCast.officer)
  const page = await mountPage(VisitList)
  await (await vi.waitUntil(() => page.find('article'))).trigger('click')
  const search = page.get('[type=search]')
  await search.setValue('无此客户')
  await search.trigger('keypress', { key: 'Enter', keyCode: 13 })
  await page.shows('没有')
  await page.tap('确定')
  expect(visitObj.take()?.visitId).toBeTruthy()
})
