import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage, switchApps } from '@/testing/page'
import { waitingApprovals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { decideApproval, signInAs } from '@server/testing'
import ApprovalWorkflowNew from './index.vue'

test('a decision that falls while the user is elsewhere stands in the log on return', async () => {
  const { id: applicantId } = await signInAs(cast.salesperson)
  const { id: auditFlowId, title } = waitingApprovals().find(one => one.applicantId === applicantId)!
  const page = await mountPage(() => h(ApprovalWorkflowNew, { auditFlowId, showLoadLoading: true }))
  await expect.poll(() => page.findAll('li').length).toBeGreaterThan(0)
  const before = page.text()
  decideApproval(title)
  await switchApps()
  await expect.poll(() => page.text()).not.toBe(before)
  expect(page.text()).toContain('通过')
})
