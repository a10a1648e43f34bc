import dayjs from 'dayjs'
import { test } from 'vitest'
import { myTodoList } from '@/api/office/myTodo'
import { tenantBook } from '@/api/tenantMarketing/crm'
import { mountPage } from '@/testing/page'
import { setClock } from '@server/core/clock'
import { person, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantMarket } from '@server/tenantMarketing/customers'
import approvalRecord from './approvalRecord.vue'

test("the to-do about a request of last month leads to that month's", async () => {
  const { officer, manager } = tenantCast
  setClock(dayjs().subtract(1, 'month').toDate())
  const { id: customerId, name } = tenantMarket.customers.only({ name: '温州安途港务有限公司' })
  await person(officer)(tenantBook.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId, name }],
    applyType: 'charge',
    applyReason: '客户约我看房',
  })
  setClock(Date.now())
  await signInAs(manager)
  const page = { pageNum: 1, pageSize: 1 }
  const [{ appUrl = '' }] = (await myTodoList({ ...page, queryType: 'MY_PENDING', condition: name })).list
  const records = await mountPage(
    approvalRecord,
    Object.fromEntries(new URLSearchParams(appUrl.split('?')[1])),
  )
  await records.shows(name)
})
