import { mapValues } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { queryReceiptList } from '@/api/marketing/shippingReceipt'
import { myTodoList } from '@/api/office/myTodo'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { openTasks } from '@server/core/approvalFlow'
import { allApprovals, approvals, decide } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { receipts } from '@server/marketing/contracts/receipts'
import { breakDown, intercept, signInAs } from '@server/testing'
import Detail from './detail.vue'
import List from './index.vue'
import Shipping from './shipping.vue'

test('whoever comes back no longer finds a shipment whose receipt has been made meanwhile', async () => {
  await signInAs(cast.salesperson)
  const { list } = await queryReceiptList({ receiptStatus: '1', pageNum: 1, pageSize: 10 })
  const { contractId, receiptVinDTOS = [] } = list[0]
  const page = await mountPage(List)
  await page.shows(receiptVinDTOS[0].truckVin)

  const [receipt] = receipts.all()
  await lookElsewhere(() => receipts.insert({ ...receipt, contractId: Number(contractId), receiptVinDTOS }))
  await expect.poll(() => page.text()).not.toContain(receiptVinDTOS[0].truckVin)
})

test('the receipt itself shows, too, that it was approved meanwhile', async () => {
  await signInAs(cast.salesperson)
  const { list } = await queryReceiptList({ receiptStatus: '4', pageNum: 1, pageSize: 10 })
  const { id, contractId, auditFlowId } = list.find(one => one.auditStatus === 1)!
  const query = { id, contractId, auditFlowId, receiptStatus: '4' }
  const page = await mountPage(Detail, mapValues(query, String))
  await page.shows('审批中')
  decide(auditFlowId!, openTasks(approvals.get(auditFlowId)!)[0].account, 'completion')
  await switchApps()
  await expect.poll(() => page.text()).not.toContain('审批中')
})

test('whoever decides about a receipt opens it from his to-dos, with what was said about it', async () => {
  await signInAs(cast.provinceManager)
  allApprovals()
  const asked = { queryType: 'MY_PENDING', condition: '车辆签收单', pageNum: 1, pageSize: 1 } as const
  const [{ appUrl = '', title }] = (await myTodoList(asked)).list
  expect(appUrl).toMatch('/shippingReceipt/detail?')
  const page = await mountPage(Detail, Object.fromEntries(new URLSearchParams(appUrl.split('?')[1])))
  await page.shows(`${cast.salesperson.name} 提交`)
  expect(page.text()).toContain(/HT\w+|\w{8,}/.exec(title)![0])
})

test('a receipt that is opened to be sent on is named by its contract', async () => {
  await signInAs(cast.salesperson)
  const { list } = await queryReceiptList({ receiptStatus: '3', pageNum: 1, pageSize: 1 })
  const [{ id, contractNumber }] = list
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('%PDF'))
  const opening = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  const page = await mountPage(Detail, { id: String(id), receiptStatus: '3' })
  await page.shows(`${cast.salesperson.name} 提交`) // found by its contract alone
  await page.tap('预览')
  await expect.poll(() => opening).toHaveBeenCalled()
  const [file] = opening.mock.contexts as HTMLAnchorElement[]
  expect(file.download).toBe(`车辆签收单${contractNumber}.pdf`)
})

test('as long as there are more receipts than the list has loaded, its figures say so', async () => {
  await signInAs(cast.salesperson)
  const { total } = await queryReceiptList({ receiptStatus: '3', pageNum: 1, pageSize: 10 })
  let answersRest = () => {}
  const rest = new Promise<void>(resolve => (answersRest = resolve))
  intercept((_, init) =>
    String(init?.body).includes('"pageNum":2') ? rest.then(() => undefined) : undefined,
  )
  const page = await mountPage(List)
  await page.tab('电子已签章').trigger('click')
  await page.shows('合同数：10+')
  answersRest()
  await page.shows(`合同数：${total}`)
  expect(page.text()).not.toContain('+')
})

test('whoever comes back to a shipment without a connection is told once', async () => {
  await signInAs(cast.salesperson)
  breakDown(/queryContractTransport/)
  const page = await mountPage(Shipping, { list: 'LKV00000000000001' })
  await switchApps()
  await page.tap('我知道了')
  expect(page.texts('button')).not.toContain('我知道了')
  await switchApps()
  expect(page.texts('button')).toContain('我知道了')
})
