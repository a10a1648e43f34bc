import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { appealList, appealStates } from '@/api/svcdesk/workOrders'
import { topPopup } from '@/runtime/popups'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { appeals } from '@server/svcdesk/workOrders'
import { intercept, signInAs } from '@server/testing'
import details from './details.vue'

const firstPending = async () =>
  (await appealList({ operatorName: '赵敏', status: appealStates.pending, pageNum: 1, pageSize: 1 })).list[0]

test('the next appeal of an order is decided anew on the same page', async () => {
  await signInAs(cast.supervisor)
  const { id, issueId } = await firstPending()
  const page = await mountPage(details, { id: String(issueId) })
  const chosen = () => page.texts('[role=radio][aria-checked=true]')
  await page.tap('审核')
  await page.choice('拒绝').trigger('click')
  await page.tap('确定')
  await page.shows('操作成功')
  const { id: _, ...appeal } = appeals.get(id)!
  appeals.insert({ ...appeal, status: appealStates.pending })
  await switchApps()
  await page.tap('审核')
  expect(chosen()).toEqual(['同意'])
})

test('whoever is deciding an appeal when a stand-in does, and the next one comes, decides nothing about that', async () => {
  await signInAs(cast.supervisor)
  const { id, issueId } = await firstPending()
  const page = await mountPage(details, { id: String(issueId) })
  await page.tap('审核')
  const { id: _, ...appeal } = appeals.get(id)!
  appeals.update(id, { status: appealStates.rejected })
  appeals.insert(appeal)
  await switchApps()
  await expect.poll(topPopup).toBeUndefined()
})

test('an appeal is shown together with the button that decides it, though its approvals come late, and fail at first', async () => {
  await signInAs(cast.supervisor)
  const { issueId } = await firstPending()
  let arrive!: () => void
  const approvals = new Promise<void>(resolve => (arrive = resolve))
  let fails = true
  const answer = () => (fails ? new Response('', { status: 500 }) : undefined)
  intercept(url => (url.includes('appealListBack') ? approvals.then(answer) : undefined))
  const page = await mountPage(details, { id: String(issueId) })
  await flushPromises()
  expect(page.text()).not.toContain('当前负责人')
  arrive()
  const again = await vi.waitUntil(() => page.findAll('button').find(one => one.text() === '重试'))
  expect(page.text()).not.toContain('当前负责人')
  fails = false
  await again.trigger('click')
  await page.shows('当前负责人')
  await page.tap('审核')
  await page.tap('确定')
  await page.shows('同意')
  expect(page.texts('button')).not.toContain('审核')
})
