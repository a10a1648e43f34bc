import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { appealList, appealStates } from '@/api/svcdesk/workOrders'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import details from './details.vue'

test('an appeal is shown together with the button that decides it, though its approvals come late, and fail at first', async () => {
  await signInAs(cast.supervisor)
  const { list } = await appealList({
    operatorName: '赵敏',
    status: appealStates.pending,
    pageNum: 1,
    pageSize: 1,
  })
  let arrive!: () => void
  const approvals = new Promise<void>(resolve => (arrive = resolve))
  let fails = true
  const answer = () => (fails ? new Response('', { status: 500 }) : undefined)
  intercept(url => (url.includes('appealListBack') ? approvals.then(answer) : undefined))
  const page = await mountPage(details, { id: String(list[0].issueId) })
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
  expect(page.text()).not.toContain('审核')
})
