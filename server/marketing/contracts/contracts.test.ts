/*
 * Follows sales contracts through what comes after signing: shipping, registration of the trucks,
 * receipts, production plans and promises. The tests act through the client's calls as the owner,
 * a colleague or a manager, and settle waiting requests with decideApproval. Most work on one demo
 * contract whose trucks are on the road. Several register its first truck, which is possible once,
 * so each test counts on finding the demo data as it was at the start.
 */
import { expect, it } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import * as insurance from '@/api/marketing/insurance'
import { commitmentCashIn, commitmentDetail } from '@/api/marketing/marketingPromise'
import {
  canBePlanned,
  contractStatuses,
  contractTabs,
  electricContractList,
  marketingAdd,
} from '@/api/marketing/salesContract'
import {
  createReceipt,
  deliveTypes,
  getReceiptSignerParty,
  getWithdrawNew,
  revokeReceipt,
} from '@/api/marketing/shippingReceipt'
import type { Approval } from '@server/core/approvalFlow'
import { allApprovals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { inDays, nowText } from '@server/core/clock'
import { demoPhoto, saveMadeFile } from '@server/core/files'
import { members } from '@server/core/people'
import { mergeInto } from '@server/marketing/customerBook/merging'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { regionalLeads } from '@server/marketing/leads/leads'
import { salesMarket } from '@server/marketing/salesCustomers'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { truckWithVin } from '@server/trucks/trucks'
import { contracts } from './contracts'
import { demoContractIds } from './demo'
import { ordersOf, saleOrders, shipOrder } from './orders'
import { ordersWithoutReceipt, receipts, serviceEngineers } from './receipts'
import { registrations } from './registrations'

/**
 * Three demo contracts at different stages: one with trucks still to be planned, one with trucks
 * at the gate and one with trucks on the road.
 */
const { toPlan, atGate, onTheRoad } = demoContractIds
const [chen, li, wang] = [cast.salesperson, cast.secondSalesperson, cast.branchHead].map(person)
/**
 * A function, so that the truck is looked up when a test runs and not when the module loads.
 */
const firstVin = () => ordersOf({ id: onTheRoad })[0].vin!

it('shows a contract to its owner and his managers, and counts what has left', async () => {
  // Sends off one of the contract's 14 trucks, which the count of shipped orders must show.
  shipOrder(ordersOf({ id: atGate })[0])
  const { contractNumber: keyword } = contracts.get(atGate)!
  // The tab is sent as its position in contractTabs, so it is looked up here instead of being
  // written as a number.
  const query = { tabStatus: contractTabs.indexOf(contractStatuses.open), keyword, pageNum: 1, pageSize: 9 }
  for (const reader of [chen, wang])
    expect((await reader(electricContractList, query)).list).toMatchObject([
      { createOrderNum: 14, shippedOrderNum: 1 },
    ])
  // A colleague gets an empty list, not a refusal.
  expect((await li(electricContractList, query)).list).toEqual([])
})

it("lists a contract among its buyer's deals, also after a merge", async () => {
  const { customerId, contractNumber } = contracts.get(toPlan)!
  // Another customer of the same salesperson but of a different type, so that the change from 13
  // to 11 shows what the merge took over.
  const other = salesMarket.customers.find(one => one.accountId === chen.member.id && one.type === 13)!
  // The contract's buyer goes into the other customer, and the deal must then be found under the
  // remaining id.
  mergeInto(salesMarket, other.id, salesMarket.customers.get(customerId)!)
  expect(await chen(salesBook.companyDetail, { id: other.id })).toMatchObject({
    haveOrder: 1,
    type: 11,
    contractDealRecordResp: {
      customerResps: expect.arrayContaining([expect.objectContaining({ contractNumber })]),
    },
  })
})

/**
 * Builds a Beidou registration for one truck. The name of the picture carries the VIN, plate and
 * date, and the changes are applied after it was made. A changed plate or date therefore
 * contradicts the picture, and the registration has to wait for an approval, while an unchanged
 * one passes at once.
 */
function beidou(changes: Partial<insurance.BeidouVinBooking> = {}) {
  const [vin, carNumber, bdsStartDate] = [firstVin(), '浙A11111D', '2026-03-02']
  const url = saveMadeFile(`道路运输证_${vin}_${carNumber}_${bdsStartDate}.png`, '')
  const truck = { insuranceId: onTheRoad, registerStatus: 'submit', vin, carNumber, bdsStartDate }
  const booking = { ...truck, bdsAttachments: [{ url }], driverAttachments: [], ...changes }
  return { registrationType: 1 as const, notOperateLicenseReason: '', bookingNewDTOList: [booking] }
}
const register = insurance.saveOrSubmitBeiDouDataApproval

// Besides a contradiction, the mark for a manual correction alone is enough to require an
// approval, even though plate and date still agree with the picture.
it.each([
  [{}, '审批通过'],
  [{ isManualModify: '1' }, '审批中'],
  [{ carNumber: '浙A99999D' }, '审批中'],
  [{ bdsStartDate: '2026-03-03' }, '审批中'],
])('gives a Beidou registration with %o the state %s', async (changes, bdsAuditStatusName) => {
  await chen(register, beidou(changes))
  expect((await chen(insurance.queryContractDetail, { id: onTheRoad })).data).toMatchObject({
    bdsAuditStatusName,
  })
})

// The waiting truck is registered first and the passing one after it. A state taken from the
// latest registration would wrongly say that all is approved.
it('says of a task what is to be corrected or still waits, though later trucks have passed', async () => {
  const state = async () =>
    (await chen(insurance.queryContractDetail, { id: onTheRoad })).data.bdsAuditStatusName
  const other = beidou({ vin: ordersOf({ id: onTheRoad })[1].vin, isManualModify: '1' })
  await chen(register, other)
  await chen(register, beidou())
  expect(await state()).toBe('审批中')
  decideApproval('北斗数据登记', 'reject')
  // The rejected truck outweighs the one that passed, as it is what the owner has to act on.
  expect(await state()).toBe('审批驳回')
  await chen(register, other)
  expect(await state()).toBe('审批中')
  decideApproval('北斗数据登记')
  expect(await state()).toBe('审批通过')
})

it('finds registration tasks by whatever names them on their cards', async () => {
  const search = async (contractNumber: string) =>
    (await chen(insurance.queryInsuranceList, { contractNumber, completed: '', pageNum: 1, pageSize: 99 }))
      .data.list
  const [task, ...others] = await search('')
  // All three values go into the same search field. Other tasks may share a buyer, so those with
  // an equal value are expected as well, in their original order.
  for (const field of ['contractNumber', 'buyer', 'documentNumber'] as const)
    expect(await search(task[field])).toEqual([task, ...others.filter(one => one[field] === task[field])])
})

// The driving licence may be left out, as the helper does, but one that is given must exist as a
// stored file.
it('takes no optional driving licence that was never uploaded', () =>
  refused(
    chen(register, beidou({ driverAttachments: [{ url: 'lost.png' }] })),
    '文件未上传成功，请删除后重新上传',
  ))

it('registers a truck once, and again after a rejection', async () => {
  // Marked as corrected by hand so that it waits. Otherwise it would pass at once and could not be
  // rejected.
  const submission = beidou({ isManualModify: '1' })
  // The branch head can read the contract, but registering is left to its owner.
  await refused(wang(register, submission), '只有合同的大客户经理可以登记')
  await chen(register, submission)
  // A registration that still waits already blocks a second one for the same truck.
  await refused(chen(register, submission), /已登记/)
  const { contractNumber } = contracts.get(onTheRoad)!
  const title = async () => (await todosOf(chen, contractNumber))[0].title
  decideApproval('北斗数据登记', 'reject', { comment: '行驶证不清晰' })
  // After the rejection the truck counts as open again, so all five are listed, along with the
  // reason.
  expect(await title()).toMatch(/5台车待登记（北斗数据登记被驳回：行驶证不清晰）$/)
  expect(
    (await chen(insurance.queryBdsBookingDetailNew, { id: onTheRoad })).data.newBookingDTOList,
  ).toMatchObject([{ auditStatusName: '审批驳回', rejectedReason: '行驶证不清晰' }])
  await chen(register, submission)
  // The new submission takes the truck out of the count and the old reason out of the title.
  expect(await title()).toMatch(/4台车待登记$/)
})

it('lets the stations know a truck by the plate that was registered for it', async () => {
  const plate = () => truckWithVin(firstVin())!.plate
  await chen(register, beidou({ carNumber: '浙A99999D' }))
  // The plate of a waiting registration is not known yet. It is taken over when the registration
  // passes.
  expect(plate()).toBeUndefined()
  // Frees the truck for another registration, which then agrees with the picture and passes
  // without a decision.
  decideApproval('北斗数据登记', 'reject')
  await chen(register, beidou())
  expect(plate()).toBe('浙A11111D')

  // The second and third truck, because the first one is registered by now.
  const [, { vin }, { vin: other }] = ordersOf({ id: onTheRoad })
  const picture = [{ url: demoPhoto('行驶证') }]
  // One entry for two trucks: the plates stand in one text, separated by commas, in the order of
  // the VINs.
  const registerBoth = (carNumber: string) =>
    chen(insurance.saveBdsRegister, [
      {
        insuranceId: onTheRoad,
        registerStatus: 'submit',
        vins: [{ truckVin: vin! }, { truckVin: other! }],
        carNumber,
        bdsStartDate: '2026-03',
        driverAttachments: picture,
        bdsAttachments: picture,
      },
    ])
  // The text has a comma but only a blank after it, so the second truck would have no plate.
  await refused(registerBoth('浙A22222D, '), '保单1未填写车牌号')
  // Upper and lower case make no difference, so both plates are the same one.
  await refused(registerBoth('浙A22222D,浙a22222d'), '车牌号浙A22222D重复，请修改后再提交')
  // Blanks are dropped and letters raised before the plates are stored, as the expectation below
  // shows.
  await registerBoth('浙a 22222D,浙A33333D') // as somebody types it
  decideApproval('北斗数据登记')
  expect([vin, other].map(one => truckWithVin(one)!.plate)).toEqual(['浙A22222D', '浙A33333D'])
})

it('asks for no further registration while all trucks wait for their approval', async () => {
  const mayRegister = async () => (await chen(insurance.queryBdLeftVin, { id: onTheRoad })).data.length > 0
  for (const { vin } of ordersOf({ id: onTheRoad })) {
    // Checked before each truck is registered: as long as one of them is open, the task still asks
    // for a registration.
    expect(await mayRegister()).toBe(true)
    await chen(register, beidou({ vin, isManualModify: '1' }))
  }
  expect(await mayRegister()).toBe(false)
  decideApproval('北斗数据登记', 'reject')
  // A rejected truck is open again, although the others still wait or have passed.
  expect(await mayRegister()).toBe(true)
})

it("puts open trucks into their owner's to-dos, and waiting requests into his manager's", async () => {
  const manager = person(cast.provinceManager)
  const { contractNumber } = contracts.get(onTheRoad)!
  await chen(register, beidou({ isManualModify: '1' }))
  // Beidou and insurance are separate to-dos with their own counts. The waiting Beidou
  // registration lowers the first to four and leaves the second at five.
  expect(await todosOf(chen, contractNumber)).toMatchObject([
    { title: expect.stringContaining('4台车'), appUrl: expect.stringContaining('uploadNew2') },
    { title: expect.stringContaining('5台车'), appUrl: expect.stringContaining('formType=bx') },
  ])
  expect(await todosOf(manager, contractNumber)).toMatchObject([{ bizTypeDesc: '北斗数据登记' }])
  decideApproval(contractNumber)
  expect(await todosOf(manager, contractNumber)).toEqual([])
  // This demo contract has two requests waiting for the manager from the start, and deciding on
  // the other contract must not touch them.
  expect(await todosOf(manager, contracts.get(atGate)!.contractNumber)).toHaveLength(2)
})

it('dates no demo registration in the future', () => {
  expect(registrations.all(one => one.createTime > nowText())).toEqual([])
})

it("lets only the branch's head delete a task, and that once nothing waits for an approval", async () => {
  const task = { id: onTheRoad }
  // The salesperson sees the task and gets a 403. The head of another branch does not see it and
  // gets a 404, which does not reveal that it exists.
  await refused(chen(insurance.deleteInsurance, task), 403)
  await refused(person(cast.northBranchHead)(insurance.deleteInsurance, task), 404)
  await chen(register, beidou({ isManualModify: '1' }))
  // Even the right person must wait, as a deletion would leave the open request without its task.
  await refused(wang(insurance.deleteInsurance, task), '该任务有登记正在审批中，不能删除')
  decideApproval('北斗数据登记')
  await wang(insurance.deleteInsurance, task)
  await refused(chen(insurance.queryContractDetail, task), 404)
})

it('leads nowhere from the requests of a deleted task', async () => {
  const isPassed = ({ kind, state }: Approval) => kind === '保险数据登记' && state === 'passed'
  const { appUrl = '' } = allApprovals().find(isPassed)!
  // The link of the request ends in the task's id, so the text after "&id=" can be read as a
  // number.
  await wang(insurance.deleteInsurance, { id: Number(appUrl.split('&id=')[1]) })
  // The request itself stays, but its link must go, as it would open a task that no longer exists.
  expect(allApprovals().filter(one => one.appUrl === appUrl)).toEqual([])
})

/**
 * A receipt that is complete except for the service engineer. The signing parties come from the
 * server, and the first candidate signs for each.
 */
async function newReceipt() {
  const { data: parties } = await chen(getReceiptSignerParty, { contractId: onTheRoad })
  return {
    contractId: onTheRoad,
    deliveType: deliveTypes.fetched,
    sealType: 1,
    receiptVinDTOS: [{ truckVin: firstVin() }],
    actualReceiptDate: '2026-03-02 00:00:00',
    contractSignatureRecordDTOList: parties!.map(party => ({ ...party, signer: party.signerCandidates[0] })),
  }
}

it('tells its owner of a refused receipt, until its trucks have another', async () => {
  const receipt = { ...(await newReceipt()), serviceEngineer: serviceEngineers()[0] }
  const toCorrect = async () => (await todosOf(chen, '车辆签收单')).map(one => one.appUrl)
  await chen(createReceipt, receipt)
  decideApproval('车辆签收单', 'reject')
  expect(await toCorrect()).toEqual(['/marketing/crm/shippingReceipt/index'])
  // A new receipt for the same truck settles the refused one, though that is still stored.
  await chen(createReceipt, receipt)
  expect(await toCorrect()).toEqual([])
  await chen(getWithdrawNew, { auditId: receipts.all().at(-1)!.auditFlowId })
  // Withdrawing the newer receipt leaves two failed ones for this truck, but just one to-do.
  expect(await toCorrect()).toHaveLength(1)
})

// Starts with somebody who is no engineer and adds the role, so the offer must follow the current
// roles and not a list made at the start.
it("offers for a truck's receipt also who is an engineer beside another position", () => {
  const { memberId, name } = cast.stationManager
  const isOffered = () => serviceEngineers().some(one => one.name === name)
  expect(isOffered()).toBe(false)
  members.update(memberId, { roles: ['服务工程师'] })
  expect(isOffered()).toBe(true)
})

it('leaves what a contract needs to whoever its buyer was handed on to, while its seller still reads it', async () => {
  const { customerId, contractNumber } = contracts.get(onTheRoad)!
  // Ties one of the seller's leads to the buyer, to see that it is handed on together with the
  // customer.
  const lead = regionalLeads.update(regionalLeads.find(one => one.memberId === chen.member.id)!.id, {
    customerId,
  })
  makeResponsible(salesMarket, salesMarket.customers.get(customerId)!, li.member.id)
  // The to-dos go to the new person completely, so the seller keeps none that he would do in vain.
  expect([await todosOf(chen, contractNumber), await todosOf(li, contractNumber)]).toEqual([
    [],
    expect.arrayContaining([expect.anything()]),
  ])
  // The seller can still open the task, which now names his colleague as responsible.
  const { data } = await chen(insurance.queryContractDetail, { id: onTheRoad })
  expect(data.responsiblePerson).toBe(li.member.name)
  expect(regionalLeads.get(lead.id)!.memberId).toBe(li.member.id)
})

it('keeps a truck in one receipt, until that is revoked', async () => {
  const receipt = await newReceipt()
  // The helper leaves the engineer out, so this is what is missed.
  await refused(chen(createReceipt, receipt), '请选择预验收服务工程师')
  const complete = { ...receipt, serviceEngineer: serviceEngineers()[0] }
  const tomorrow = { ...complete, actualReceiptDate: `${inDays(1)} 12:00:00` }
  await refused(chen(createReceipt, tomorrow), /^签收日期不能晚于/)
  await chen(createReceipt, complete)
  // A receipt on paper, with a photo, must not get round the rule that a truck has one receipt.
  const onPaper = { ...complete, sealType: 2, attachments: [{ url: demoPhoto('签收单') }] }
  await refused(chen(createReceipt, onPaper), /已有签收单/)

  decideApproval('车辆签收单')
  // Approved before it is revoked, so the truck becomes free again even after its receipt had
  // passed.
  await chen(revokeReceipt, [receipts.only({ contractId: onTheRoad }).id])
  expect(ordersWithoutReceipt().map(order => order.vin)).toContain(firstVin())
})

it('plans the production of a truck once', async () => {
  // Looks for an order that can be planned and belongs to this salesperson, so the refusal below
  // comes from the repetition and not from his rights.
  const order = saleOrders.find(
    one => canBePlanned(one) && contracts.get(one.contractId)!.ownerId === chen.member.id,
  )!
  const plan = () =>
    chen(marketingAdd, {
      contractNumber: contracts.get(order.contractId)!.contractNumber,
      saleOrderNos: [order.orderNo],
      stockOrderVO: [],
      reason: '客户急用',
    })
  await plan()
  await refused(plan(), `订单${order.orderNo}已有备货计划`)
})

it('counts waiting requests against a promise, and only passed ones as fulfilled', async () => {
  // Two of the three promised trucks are fulfilled.
  const id = onTheRoad
  // Type 1 asks to count trucks as fulfilled, type 2 to take that back.
  const ask = (cashInType: '1' | '2', cashNum: number, who = chen) =>
    who(commitmentCashIn, { id, cashInType, cashNum, cashDate: '2026-03-02', remark: '', fileList: [] })
  const fulfilled = async () => (await chen(commitmentDetail, { id })).commitmentNum

  for (const cashNum of [1.5, -1]) await refused(ask('1', cashNum), '数量应为大于0的整数')
  await refused(ask('1', 1, person(cast.provinceManager)), '只能兑现自己的承诺')
  await ask('1', 1)
  // Of three promised trucks two are fulfilled and one waits, which leaves none. Without counting
  // the waiting one, the promise could be exceeded by several requests.
  await refused(ask('1', 1), '最多还能兑现0辆')
  // Taking back is limited by the two that are fulfilled. The waiting one does not raise this
  // limit.
  await refused(ask('2', 3), '最多还能取消兑现2辆')
  expect(await fulfilled()).toBe(2)
  decideApproval('营销承诺兑现')
  expect(await fulfilled()).toBe(3)
})

it('shows a promise to whoever its fulfilment was handed on to, whatever his work is', async () => {
  const id = onTheRoad
  // A clerk of the factory, whose work does not let him see promises.
  const clerk = person(cast.factoryClerk)
  const cash = { cashInType: '1' as const, cashNum: 1, cashDate: '2026-03-02', remark: '', fileList: [] }
  await chen(commitmentCashIn, { id, ...cash })
  // Refused before the handover, which shows that the later success comes from the transferred
  // request alone.
  await refused(clerk(commitmentDetail, { id }), 404)
  decideApproval('营销承诺兑现', 'transfer', { targetDomainAccount: clerk.member.domainAccount })
  await expect(clerk(commitmentDetail, { id })).resolves.toMatchObject({ id })
})
