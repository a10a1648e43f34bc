import { expect, test } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import { mountPage } from '@/testing/page'
import { waitingApprovals, withdraw } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { members } from '@server/core/people'
import { salesMarket } from '@server/marketing/salesCustomers'
import { person, signInAs } from '@server/testing'
import approvalRecord from './approvalRecord.vue'

test('whoever has taken back his request does not read that it was refused', async () => {
  const { memberId } = cast.salesperson
  const { id: customerId } = salesMarket.customers.find(
    one => one.accountId === cast.secondSalesperson.memberId,
  )!
  await person(cast.salesperson)(salesBook.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId, name: '' }],
    applyType: 'charge',
  })
  withdraw(waitingApprovals()[0].id, members.get(memberId)!)
  await signInAs(cast.salesperson)
  const page = await mountPage(approvalRecord)
  await expect.poll(() => page.get('article').text()).toContain('已撤回')
})
