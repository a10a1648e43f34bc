import { expect, test } from 'vitest'
import {
  addCustomer,
  companyDetail,
  editCustomer,
  getCustomerList,
  getCustomerPoolList,
  inviteAssistant,
  qryAuditRecord,
  submitCustomerApplyChargeAudit,
  submitCustomerAssignAudit,
} from '@/api/marketing/crm'
import { decideApproval, person } from '@server/testing'

const chen = person('13800138001')
const zhou = person('13800138002')
const page = { pageNum: 1, pageSize: 20 }

const fleet = (name: string) => ({
  customerCate: 2,
  name,
  contactInfos: [{ name: '钱卫东', phone: '13705709999' }],
})

test('shows the own customers, and the pool of the region with masked phones', async () => {
  const own = await chen(getCustomerList, page)
  expect(own.list).toHaveLength(20)
  expect(own.total).toBeGreaterThan(20)
  expect(own.list.every(one => one.chargePerson === '陈立')).toBe(true)

  const pool = await chen(getCustomerPoolList, { ...page, pageSize: 500 })
  expect(new Set(pool.list.map(one => one.provinceAreaName))).toEqual(new Set(['浙江省区']))
  expect(new Set(pool.list.map(one => one.customerStatus))).toEqual(new Set([1, 2, 3]))
  expect(pool.list.filter(one => /\d{11}/.test(one.phone ?? ''))).toEqual([])

  const people = await chen(getCustomerList, { ...page, customerCates: '3,4' })
  expect(new Set(people.list.map(one => String(one.customerCate)))).toEqual(new Set(['3', '4']))
})

test('lets the responsible person change a customer, and others only add to it', async () => {
  const { id } = await chen(addCustomer, fleet('权限测试车队'))
  const [contact] = (await chen(companyDetail, { id })).contactInfos!
  expect(await zhou(companyDetail, { id })).toMatchObject({
    canModify: false,
    contactInfos: [{ phone: '137****9999', canModify: false }],
  })

  await zhou(editCustomer, {
    ...fleet('改名'),
    id,
    contactInfos: [
      { ...contact, phone: '137****9999' },
      { name: '沈国强', phone: '13705708888' },
    ],
  })
  const after = await chen(companyDetail, { id })
  expect(after).toMatchObject({
    name: '权限测试车队',
    contactInfos: [{ phone: '13705709999' }, { phone: '13705708888' }],
  })
})

test('gives a customer to whoever asked for it, once the manager agrees', async () => {
  const { id } = await zhou(addCustomer, fleet('申请测试车队'))
  const request = { toAssignCustomers: [{ customerId: id, name: '' }], applyType: 'charge' as const }
  expect(await chen(submitCustomerApplyChargeAudit, request)).toMatchObject({ code: 200 })
  expect(await chen(submitCustomerApplyChargeAudit, request)).toMatchObject({ code: 400 })
  expect((await chen(companyDetail, { id })).canModify).toBe(false)

  decideApproval('申请测试车队')
  expect(await chen(companyDetail, { id })).toMatchObject({ canModify: true, chargePerson: '陈立' })
  const month = new Date().toISOString().slice(0, 7)
  const { data } = await chen(qryAuditRecord, { month })
  expect(data![0]).toMatchObject({ busiType: 102, auditStatus: -2, busiData: { accountName: '陈立' } })
})

test('lets only managers allocate, and only the responsible person invite others', async () => {
  const { id } = await chen(addCustomer, fleet('分配测试车队'))
  const allocation = { toAssignCustomers: [{ customerId: id }], accountId: zhou.member.id }
  await expect(chen(submitCustomerAssignAudit, allocation)).rejects.toMatchObject({ code: 403 })
  expect(await zhou(submitCustomerAssignAudit, { ...allocation, accountId: null })).toMatchObject({
    code: 400,
  })

  const invite = { id, accountId: zhou.member.id, accountName: '周宁' }
  await expect(person('13900139008')(inviteAssistant, invite)).rejects.toMatchObject({ code: 403 })
  await chen(inviteAssistant, invite)
  expect((await zhou(companyDetail, { id })).canModify).toBe(true)

  expect(await zhou(submitCustomerAssignAudit, allocation)).toMatchObject({ code: 200 })
  decideApproval('分配测试车队')
  expect(await zhou(companyDetail, { id })).toMatchObject({
    accountId: zhou.member.id,
    assistantAccountResps: [],
  })
})
