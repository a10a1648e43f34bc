import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import { mountPage } from '@/testing/page'
import { waitingApprovals, withdraw } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { setClock, thisMonth } from '@server/core/clock'
import { members } from '@server/core/people'
import { salesMarket } from '@server/marketing/salesCustomers'
import { person, signInAs } from '@server/testing'
import approvalRecord from './approvalRecord.vue'

async function askForRights() {
  const { id: customerId } = salesMarket.customers.find(
    one => one.accountId === cast.secondSalesperson.memberId,
  )!
  await person(cast.salesperson)(salesBook.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId, name: '' }],
    applyType: 'charge',
  })
}

test('whoever has taken back his request does not read that it was refused', async () => {
  await askForRights()
  withdraw(waitingApprovals()[0].id, members.get(cast.salesperson.memberId)!)
  await signInAs(cast.salesperson)
  const page = await mountPage(approvalRecord)
  await expect.poll(() => page.get('article').text()).toContain('已撤回')
})

test('what still waits from last month stands in this one, too, and no longer once it is decided', async () => {
  setClock(dayjs().subtract(1, 'month').toDate())
  await askForRights()
  setClock(Date.now())
  const listed = () => person(cast.salesperson)(salesBook.qryAuditRecord, { month: thisMonth() })
  const [request] = (await listed())!.filter(one => !one.flowCommitTime.startsWith(thisMonth()))
  expect(request).toMatchObject({ auditStatus: 1 })
  withdraw(request.auditFlowIdStr, members.get(cast.salesperson.memberId)!)
  expect(await listed()).not.toContainEqual(
    expect.objectContaining({ auditFlowIdStr: request.auditFlowIdStr }),
  )
})
