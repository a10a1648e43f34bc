import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import {
  deleteLostOrder,
  getLostOrderDetail,
  lostOrderStatuses,
  saveLostOrder,
  saveLostOrder2,
  withdrawLostOrderAudit,
} from '@/api/marketing/lostOrders'
import { useLostOrderStore } from '@/features/lostOrders/store'
import { cast, type Actor } from '@server/core/cast'
import { decideApproval, person, refused, signInAs, todosOf } from '@server/testing'
import { lostOrders } from './lostOrders'

/**
 * A valid report for fewer than 10 trucks. Tests add a customerId and override single fields.
 */
const content = {
  salesMode: '整车销售',
  lostOrderType: '竞争丢单',
  brand: '宏途',
  quantity: 3,
  lostReason: '价格',
  lostReasonSecond: '整车价格偏高',
  lostDetail: '对方给出了更长的账期',
  reversePlan: '下季度再次拜访',
  lostTime: '2026-01-05 00:00:00',
  vehiclePrice: 48,
  batteryLevel: 423,
  batteryBrand: '1',
}

// Follows one report through the client store: refused for its quantity, filed, passed, then
// changed.
test('a report is sent once, whatever becomes of it, and counts when it has passed', async () => {
  setActivePinia(createPinia())
  await signInAs(cast.salesperson)
  const { list } = await salesBook.getCustomerList({ pageNum: 1, pageSize: 100, types: '13' })
  const { id: customerId, name } = list[0]
  const store = useLostOrderStore()
  // Quantity 0 makes the server refuse, which shows that the store drops its prepared parameters
  // even when saving fails.
  const report = { ...content, customerId, quantity: 0 }
  store.$patch({ isSetModalParams: true, params: report })
  await refused(store.saveLostOrder(report), '丢单数量应为1-1000的整数')
  expect(store).toMatchObject({ isSetModalParams: false, params: {} })

  // The customer's letter turns from P to V only when the report has passed, not when it is filed.
  const letter = async () => (await salesBook.queryClassifyCustomer({ customerId, customerName: name })).data
  expect(await letter()).toBe('P')
  await store.saveLostOrder({ ...report, quantity: 3 })
  decideApproval(`丢单报备：${name}`)
  expect(await letter()).toBe('V')

  const { id } = lostOrders.find(one => one.customerId === customerId)!
  // The report has passed, so this files a change. Its author and the manager asked to approve it
  // read 4 trucks, while the branch head still reads the approved 3.
  await store.saveLostOrder2({ ...report, id, quantity: 4 })
  const readAs = (who: Actor) => person(who)(getLostOrderDetail, { id })
  for (const who of [cast.salesperson, cast.provinceManager])
    expect(await readAs(who)).toMatchObject({ quantity: 4, changeStatus: 2 })
  expect(await readAs(cast.branchHead)).toMatchObject({ quantity: 3 })
  decideApproval(`丢单变更：${name}`)
  // Passing the change moves its quantity into the report itself and sets changeStatus back to
  // unchanged (0), with auditStatus at passed (5).
  expect(lostOrders.get(id)).toMatchObject({ quantity: 4, changeStatus: 0, auditStatus: 5 })
})

const chen = person(cast.salesperson)
const fleet = (name: string) => ({ customerCate: 2, name })

// Each case spoils the valid content in one respect, so the message shows which check has refused
// it. The case 车电分离 fails because the content has no battery rent, and quantity 10 because it
// lacks the answer about informing a superior.
test.each([
  [{ brand: '' }, '请填写完整信息'],
  [{ lostReason: '' }, '请选择丢单原因'],
  [{ lostReasonSecond: '' }, '请选择丢单二级原因'],
  [{ lostTime: '昨天' }, '请选择丢单时间'],
  [{ lostDetail: '账期更长' }, '成交条件需填写至少10个字'],
  [{ vehiclePrice: -1 }, '整车价格应大于0'],
  [{ carBodyPrice: -1 }, '车身价格不能小于0'],
  [{ salesMode: '车电分离' }, '电池租金应大于0'],
  [{ quantity: 10 }, '请选择是否已报备领导'],
  [{ quantity: 1001 }, '丢单数量应为1-1000的整数'],
])('refuses a report with %o', async (fault, message) => {
  // A new customer of the same salesperson keeps the check of the customer from refusing first.
  const { id: customerId } = await chen(salesBook.addCustomer, fleet('丢单车队'))
  await refused(chen(saveLostOrder, { ...content, customerId, ...fault }), message)
})

test('a refused report waits for whoever has sent it, until he sends it again', async () => {
  const { id: customerId } = await chen(salesBook.addCustomer, fleet('驳回车队'))
  const waiting = () => todosOf(chen, '驳回车队')
  await chen(saveLostOrder, { ...content, customerId })
  decideApproval('丢单报备：驳回车队', 'reject')
  const { id } = lostOrders.find(one => one.customerId === customerId)!
  expect(await waiting()).toMatchObject([{ appUrl: expect.stringContaining(`type=edit&id=${id}`) }])
  await chen(saveLostOrder, { ...content, customerId, id })
  expect(await waiting()).toEqual([])
})

// The cases differ in how the first attempt ends and in which endpoint sends it again; both
// endpoints accept a resubmission.
test.each([
  [
    'refused',
    lostOrderStatuses.returned,
    saveLostOrder,
    (_id: number) => decideApproval('丢单变更：', 'reject'),
  ],
  [
    'withdrawn',
    lostOrderStatuses.withdrawn,
    saveLostOrder2,
    (id: number) => chen(withdrawLostOrderAudit, { id }),
  ],
] as const)(
  'a change that was %s stays with its author, who sends it again or drops it, while the report that has passed counts',
  async (_, auditStatus, saveAgain, end) => {
    const { passed } = lostOrderStatuses
    // The rest of the report is sent back unchanged with each new quantity, so its answer about
    // informing a superior comes along, which 21 trucks need.
    const { id, ...report } = lostOrders.find(
      one => one.creatorId === chen.member.id && one.auditStatus === passed,
    )!
    const readBy = async (who: typeof chen) => {
      const { auditStatus, quantity } = await who(getLostOrderDetail, { id })
      return [auditStatus, quantity]
    }
    const zhou = person(cast.provinceManager)
    const approved = [passed, report.quantity]
    await chen(saveLostOrder2, { ...report, id, quantity: 21 })
    await end(id)
    // The author reads his failed change with 21 trucks, the manager the approved report.
    expect(await Promise.all([chen, zhou].map(readBy))).toEqual([[auditStatus, 21], approved])

    await chen(saveAgain, { ...report, id, quantity: 22 })
    decideApproval('丢单变更：', 'reject')
    expect(await todosOf(chen, '丢单变更')).toMatchObject([
      { appUrl: expect.stringContaining(`type=edit&id=${id}`) },
    ])
    // The first deletion drops only the refused change, so both read the approved quantity again.
    // The second finds a plain passed report and is refused.
    await chen(deleteLostOrder, { id })
    expect(await Promise.all([chen, zhou].map(readBy))).toEqual([approved, approved])
    await refused(chen(deleteLostOrder, { id }), '只能删除已驳回的丢单报备')

    await chen(saveLostOrder2, { ...report, id, quantity: 23 })
    decideApproval('丢单变更：')
    expect(await Promise.all([chen, zhou].map(readBy))).toEqual([
      [passed, 23],
      [passed, 23],
    ])
  },
)

// A head of another branch gets access through the approval of the one report, not through a
// general right to read.
test('the heads of other branches read the report of a head that they decide about, and no other', async () => {
  const [wang, huang] = [cast.branchHead, cast.northBranchHead].map(person)
  const { id: customerId } = await wang(salesBook.addCustomer, fleet('分公司车队'))
  await wang(saveLostOrder, { ...content, customerId })
  const { id } = lostOrders.find(one => one.customerId === customerId)!
  expect(await huang(getLostOrderDetail, { id })).toMatchObject({ customerName: '分公司车队' })
  const [{ id: otherId }] = lostOrders.where('creatorId', cast.salesperson.memberId)
  await refused(huang(getLostOrderDetail, { id: otherId }), /不存在/)
})

test('a waiting report follows its customer into a merge', async () => {
  const { id: customerId } = await chen(salesBook.addCustomer, fleet('丢单车队'))
  const { id } = await chen(salesBook.addCustomer, fleet('存续车队'))
  await chen(saveLostOrder, { ...content, customerId })
  await chen(salesBook.editCustomer, { ...fleet('存续车队'), id, mergeCustomerId: customerId })
  // The request keeps the title it got when it was sent, so it still names the merged customer,
  // though the letter V now goes to the surviving one.
  decideApproval('丢单报备：丢单车队')
  expect(await chen(salesBook.queryClassifyCustomer, { customerId: id, customerName: '存续车队' })).toEqual({
    data: 'V',
  })
})

test("what is lost counts in each category of a company, and for a person's number in any form", async () => {
  const ids = []
  for (const customer of [
    { customerCate: 2, name: '双类公司' },
    { customerCate: 1, name: '双类公司' },
    { customerCate: 3, name: '孙建平', phone: '+8613705706060' },
  ])
    ids.push((await chen(salesBook.addCustomer, customer)).id)
  // The first company record gets no report. Asking by name alone must still find the loss filed
  // under the other category.
  for (const customerId of ids.slice(1)) await chen(saveLostOrder, { ...content, customerId })
  decideApproval('丢单报备：双类公司')
  decideApproval('丢单报备：孙建平')
  // The phone number is asked without the +86 under which it was stored.
  const asked = [{ customerName: '双类公司' }, { customerName: '孙建平', phone: '13705706060' }]
  for (const question of asked)
    expect(await chen(salesBook.queryClassifyCustomer, question)).toEqual({ data: 'V' })
})

test('a refused report that was deleted stays among the requests, without a page', async () => {
  const { id } = lostOrders.find(
    one => one.creatorId === chen.member.id && one.auditStatus === lostOrderStatuses.rejected,
  )!
  // Only the applicant's link ends with the id; the one for approvers goes on with showEdit. The
  // count falls to 0 when deletion unlinks the request.
  const leading = async () =>
    (await todosOf(chen, '', 'MY_CREATE')).filter(one => one.appUrl?.endsWith(`&id=${id}`)).length
  expect(await leading()).toBe(1)
  const { id: passed } = lostOrders.find(
    one => one.creatorId === chen.member.id && one.auditStatus === lostOrderStatuses.passed,
  )!
  await refused(chen(deleteLostOrder, { id: passed }), '只能删除已驳回的丢单报备')
  await chen(deleteLostOrder, { id })
  expect(await leading()).toBe(0)
})
