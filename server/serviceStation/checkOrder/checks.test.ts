/*
 * These tests send requests to the check handlers as particular demo members, through
 * `person(who)`, and then compare the records, the stock, the approvals and the to-do lists. Most
 * begin with a check from the demo table, bring it into the status they need by real requests or a
 * direct `checks.update`, and let `decideApproval` play whoever has to decide. Refusals are
 * compared by their text, so a changed message breaks a test as surely as a changed rule. Several
 * tests begin with the same check, such as `charging`, and need it in its initial state, whatever
 * an earlier test did to it.
 */
import { expect, test } from 'vitest'
import { outLogFactory } from '@/api/operationLog'
import { getSelfBorrowOrders } from '@/api/serviceStation/borrowOrder'
import * as api from '@/api/serviceStation/checkOrder'
import { checkListChecks, proofChecks, type Finding } from '@/api/serviceStation/checkRules'
import { batchDistributeStation, getOrderConfirmationList } from '@/api/serviceStation/orderConfirmation'
import { firstWrong } from '@/utils/checks'
import { openTasks } from '@server/core/approvalFlow'
import { approvals } from '@server/core/approvals'
import { at, cast, orgs, type Actor } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { members } from '@server/core/people'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { demoBorrowId } from '../borrowOrder/cast'
import { materials } from '../catalogue'
import { availableIn, stock } from '../stock'
import { demoCheckCode, demoCheckId, qualityHead, type DemoCheck } from './cast'
import { askToComplete, checks } from './records'

/**
 * The smallest finding that passes: qualified, with one photo. `findings` replaces the id by that
 * of each real item.
 */
const good: Finding = {
  id: 1,
  checkItemId: 1,
  problemPart: '底盘',
  qualified: 1,
  issuePhotos: ['a.png'],
  dealPhotos: [],
}
/**
 * Without an argument `isHandle` stays undefined, which is a defect left open. With 0 the photos
 * of the repair are required, and 1 and 2 are two ways of repair that one list can't mix.
 */
const defect = (isHandle?: number): Finding => ({ ...good, qualified: 0, problemDesc: '渗漏', isHandle })

// Each row gives the items and the complaint expected, where undefined means that the list passes.
test.each<[string, Finding[], string | undefined]>([
  ['is enough for a defect that is left open', [defect()], undefined],
  ['lacks the photos of a repair', [defect(0)], '请上传维修完成证明照片'],
  ['names two kinds of repair', [defect(1), defect(2)], '不能同时选择服务站维修和自行报单维修'],
  [
    'has a photo that was not uploaded',
    [good, { ...good, uploading: { issuePhotos: 1 } }],
    '其他的第1项第2张检查证明图片未上传成功，请稍等或删除重新上传',
  ],
])('the proof of an outbound check %s', (_, items, complaint) => {
  // The check has one item of its own in `issueRecords`, so the second of the two items sent is
  // counted as the first of the others, and the message speaks of 其他的第1项. `firstWrong` gives a
  // single complaint, so each row breaks one rule.
  expect(
    firstWrong(proofChecks(items, { busiCategory: 1, deliveryCheckFlag: 0, issueRecords: [good] }, false)),
  ).toBe(complaint)
})

// In the last but one row the open defect has its photo from `good`, so the complaint can only
// come from the second item, whose photos are emptied.
test.each<[string, Finding[], string | undefined]>([
  ['is missing', [], '无检验清单'],
  ['is complete with the photos of a repair', [{ ...defect(0), dealPhotos: ['b.png'] }], undefined],
  ['lacks the photo of an item', [defect(), { ...good, issuePhotos: [] }], '有待检项未上传检查图片'],
  ['names two kinds of repair', [defect(2), defect(1)], '自行报单维修项和服务站维修项不能同时选择'],
])('the check list of a quality check %s', (_, items, complaint) => {
  expect(firstWrong(checkListChecks(items))).toBe(complaint)
})

/**
 * Looks the record up at each call, so that an assertion after a request sees the present status.
 * Constants taken from it earlier are used for what stays the same, such as the id and the code.
 */
const task = (name: DemoCheck) => checks.get(demoCheckId(name))!
/** The same finding for each item of a check. */
const findings = (name: DemoCheck, finding: Partial<Finding> = good) =>
  [...task(name).issueRecords, ...task(name).otherRecords].map(({ id }) => ({ ...good, ...finding, id }))

// `dispatch` in the handler finds the examiner by his phone number and ignores the name that is
// sent. Here the number is the namesake's, so the supervisor is refused and the namesake can
// start.
test('only the dispatched examiner starts, and the phone number tells namesakes apart', async () => {
  const { id, taskCode } = task('patrol')
  const dispatch = (who: Actor, type: number) =>
    person(who)(api.submitDispatch, { id, type, examiner: '赵敏', examinerTel: cast.namesake.phone })
  // The patrol belongs to the station, so the factory's own people can't name its examiner by this
  // request.
  await refused(dispatch(cast.headquarters, 0), '该检查单不属于您所在的组织')
  await dispatch(cast.stationManager, 0)
  await refused(person(cast.supervisor)(api.startInspection, { taskCode }), '只有被派工的检查员可以操作')
  await person(cast.namesake)(api.startInspection, { taskCode })
  expect(task('patrol')).toMatchObject({ status: 2, isStart: 1 })
  // Type 1 asks for another examiner, which is possible only until the check is started. `isStart`
  // is 1 by now, so even the manager who dispatched it is refused.
  await refused(dispatch(cast.stationManager, 1), '该检查单当前不能改派')
})

// The head of quality normally decides on results, so a result of his own has to go to somebody
// else. The last log entry proves it: the approval bears the name of the headquarters member.
test('whomever of the quality department the factory sends can examine the truck, and does not decide on his own result', async () => {
  const [{ id, taskCode }, factory] = [task('newOutbound'), person(cast.headquarters)]
  const examiner = person(qualityHead)
  // The empty name does no harm, since the phone number alone picks the examiner among the
  // factory's members.
  await factory(api.submitDispatch, { id, type: 0, examiner: '', examinerTel: qualityHead.phone })
  await examiner(api.startInspection, { taskCode })
  expect((await examiner(api.getTaskOrderDetail, { taskCode })).data!.isStart).toBe(1)
  await examiner(api.submitElectircProblems, { id, remark: '', issueRecords: findings('newOutbound') })
  decideApproval(taskCode)
  expect((await examiner(outLogFactory, { busiType: 'CHECK_TASK', busiId: id })).at(-1)).toMatchObject({
    operatorName: cast.headquarters.name,
    operateContent: '审批通过',
  })
})

test('the head of quality decides on results, which can be sent again once he has refused them', async () => {
  const { id, taskCode } = task('charging')
  const examiner = person(cast.serviceAdvisor)
  const submit = () =>
    examiner(api.submitElectircProblems, { id, remark: '', issueRecords: findings('charging') })
  // Finds the approval by the check's code in its title and lists whoever still has to decide. It
  // is asked right after the first submission, while the request is open.
  const deciders = () => openTasks(approvals.find(one => one.title.includes(taskCode))!).map(one => one.name)
  await submit()
  expect(deciders()).toEqual([qualityHead.name])
  decideApproval(taskCode, 'reject', { comment: '照片不清' })
  expect((await examiner(outLogFactory, { busiType: 'CHECK_TASK', busiId: id })).at(-1)).toMatchObject({
    operateContent: '审批驳回',
    remark: '照片不清',
  })
  // A rejected check takes a new result without being dispatched or started again.
  await submit()
  expect(task('charging').status).toBe(api.checkStatus.inApproval)
})

// Two figures are followed: `held` is the quantity in the books, `availableIn` what may still be
// promised. Sending 2 pieces lowers only the second by 2, a rejection gives them back, and an
// approval lowers the books by 2 as well.
test('parts leave the stock when the result has passed, not when it is rejected', async () => {
  const { id, taskCode } = task('charging')
  const held = () => stock.only({ storeId: 111, materialId: 3 }).quantity
  const before = held()
  const submit = (toStorehouseId = 111, quantityReal = 2) =>
    person(cast.serviceAdvisor)(api.submitElectircProblems, {
      id,
      remark: '',
      issueRecords: findings('charging'),
      materialFlag: true,
      toStorehouseId,
      checkTaskMaterialList: [{ materialId: 3, quantityReal }],
    })
  // Read before the two refused submissions, so the exact difference of 2 below also shows that
  // they kept nothing back.
  const available = availableIn(111, 3)
  await refused(submit(131), '请选择仓库') // another station's store
  await refused(submit(111, 0.5), '数量应为不小于0的整数')
  await submit()
  expect(availableIn(111, 3)).toBe(available - 2)
  decideApproval(taskCode, 'reject', { comment: '照片模糊' })
  expect(availableIn(111, 3)).toBe(available)
  // Status 11 is the rejected one. The books still show `before`, as nothing has left the store.
  expect([task('charging').status, task('charging').rejectedReason, held()]).toEqual([11, '照片模糊', before])
  await submit()
  decideApproval(taskCode)
  // Status 3 is the finished one, and only now is the quantity in the books smaller by the 2
  // pieces.
  expect([task('charging').status, held()]).toEqual([3, before - 2])
})

test('borrowed parts are kept for a result in approval, even the last ones', async () => {
  const examiner = person(cast.serviceAdvisor)
  const { id, taskCode } = task('charging')
  const borrowings = () => examiner(getSelfBorrowOrders, { inputInfo: '' })
  // Adds up what is left of material 3 over all the examiner's borrow orders, as the parts may be
  // spread over several.
  const available = async () =>
    (await borrowings())
      .flatMap(one => one.materialStorehouseInfos)
      .filter(one => one.materialName === materials.get(3)!.materialName)
      .reduce((sum, one) => sum + one.supplierPaperInventory, 0)
  // Read before any submission, so that the test can ask for one piece too many and then for
  // exactly all, whatever the demo data hold.
  const all = await available()
  const submit = async (quantityReal: number, ...others: number[]) =>
    examiner(api.submitElectircProblems, {
      id,
      remark: '',
      issueRecords: findings('charging'),
      materialFlag: true,
      personalBorrowFlag: true,
      borrowIds: [...(await borrowings()).map(one => one.id), ...others],
      checkTaskMaterialList: [{ materialId: 3, quantityReal }],
    })
  // One order of another member among his own is enough to refuse the whole result, though a
  // single piece is asked for.
  await refused(submit(1, demoBorrowId('lent', cast.engineer)), '只能使用本人的借件单')
  await refused(submit(all + 1), /借件不足，仅剩\d+件/)
  await submit(all)
  // The result is only in approval, yet nothing is left to use. After the approval it is still 0,
  // so the kept parts were used up and not given back.
  expect(await available()).toBe(0)
  decideApproval(taskCode)
  expect([task('charging').status, await available()]).toEqual([3, 0])
})

test('the parts of a rejected result must still be there when its check list is sent again', async () => {
  const { id } = task('charging')
  const { storeId } = stock.find(one => one.materialId === 3)!
  // One more than the store can give, so that sending the saved parts again must fail.
  const quantityReal = availableIn(storeId, 3) + 1
  // Written straight into the record, since a request with this quantity would be refused. It
  // stands for a rejected result whose parts were used elsewhere in the meantime.
  checks.update(id, {
    status: 11,
    materials: [{ materialId: 3, purpose: api.purposes.stock, toStorehouseId: storeId, quantityReal }],
  })
  // With an empty `serviceMethod` the station ends the check itself and its saved parts count
  // again. With 1 it hands the repair on, and the parts are dropped instead of being checked.
  const submit = (serviceMethod: '' | 1) =>
    person(cast.serviceAdvisor)(api.subMitCheck, {
      id,
      issueRecords: findings('charging'),
      serviceMethod,
      serviceStationId: orgs.socialStation.id,
      agencyName: '',
    })
  await refused(submit(''), /库存不足，仅剩\d+件/)
  await submit(1)
  // Lines of material may remain, but none with a quantity.
  expect(task('charging').materials.some(one => one.quantityReal)).toBe(false)
})

test('why a check was refused or called off is told until the work has gone on, and again after a withdrawal', async () => {
  const [factory, { id, taskCode }] = [person(cast.headquarters), task('outbound')]
  // Reads both reasons through the detail request, as a page would, and not from the stored
  // record.
  const reasons = async () => {
    const { rejectedReason, suggestRemark } = (await factory(api.getTaskOrderDetail, { taskCode })).data!
    return [rejectedReason, suggestRemark]
  }
  await factory(api.startInspection, { taskCode })
  await factory(api.abnormalCompletion, { id, abnormalType: 1, suggestRemark: '车辆已交付' })
  decideApproval(taskCode, 'reject', { comment: '车辆仍在库' })
  // The check has the reason it was called off for and the reason why that was refused, and both
  // are shown until a result is sent.
  expect(await reasons()).toEqual(['车辆仍在库', '车辆已交付'])
  await factory(api.submitElectircProblems, { id, remark: '', issueRecords: findings('outbound') })
  expect(await reasons()).toEqual([undefined, undefined])
  await factory(api.withdrawCheck, { checkId: id })
  // The withdrawal brings the check back to where it was before the result, so both reasons must
  // reappear. Deleting them on submission would break this.
  expect(await reasons()).toEqual(['车辆仍在库', '车辆已交付'])
})

// The first request passes the check on to the dealer, which ends the factory's examination. A
// second one, from a double click for instance, must not hand it on again.
test('a check that was given to a station for repair is given to none again', async () => {
  const [factory, { id, taskCode }] = [person(cast.headquarters), task('outbound')]
  await factory(api.startInspection, { taskCode })
  const sendOn = () =>
    factory(api.subMitCheck, {
      id,
      checkOrderNo: taskCode,
      issueRecords: findings('outbound', defect(1)),
      serviceMethod: 1,
      serviceStationId: orgs.dealer.id,
      agencyName: '',
    })
  await sendOn()
  await refused(sendOn(), '该检查单不在检查中')
})

test('an examiner hears who has taken his result back', async () => {
  // He takes on another role for this test, and withdraws a result that the headquarters member
  // had sent.
  members.update(qualityHead.memberId, { roles: ['factoryService'] })
  const { id, approvalId } = task('outboundInApproval')
  await person(qualityHead)(api.withdrawCheck, { checkId: id })
  // The comment names who withdrew, because that need not be the examiner himself.
  expect(approvals.get(approvalId)!.log.at(-1)).toMatchObject({ comment: `${qualityHead.name}已撤回` })
})

test('a check list that is sent again leaves the remark as it was', async () => {
  const { id, taskCode } = task('preDelivery')
  // The remark is set directly, and the request below has no `remark` at all. A handler that wrote
  // the missing field into the record would wipe it.
  checks.update(id, { remark: '左后轮胎偏磨' })
  const station = person(cast.serviceAdvisor)
  await station(api.startCheck, { taskCode })
  await station(api.subMitCheck, {
    id,
    issueRecords: findings('preDelivery'),
    serviceMethod: '',
    serviceStationId: orgs.dealer.id,
    agencyName: '',
  })
  expect(task('preDelivery').remark).toBe('左后轮胎偏磨')
})

// Both checks get the same defects with repair by a station. The one under examination must first
// be given to a station, while the rejected one may go back into approval as it is.
test('a repair by a station is sent directly only after a rejection', async () => {
  const submit = (name: DemoCheck) => {
    const issueRecords = findings(name, { ...defect(1), dealPhotos: ['b.png'] })
    return person(cast.headquarters)(api.submitElectircProblems, {
      id: task(name).id,
      remark: '',
      issueRecords,
    })
  }
  await refused(submit('shipping'), '请选择服务站')
  await submit('outboundRejected')
  // Status 4 is one that waits for a decision.
  expect(task('outboundRejected').status).toBe(4)
})

// The rows cover both origins, a factory's check and a station's, and the two requests by which
// the second station can send its result.
test.each<[DemoCheck, Actor, typeof api.submitElectircProblems | typeof api.subMitCheck]>([
  ['shipping', cast.headquarters, api.submitElectircProblems],
  ['charging', cast.serviceAdvisor, api.subMitCheck],
])('a station that was given the repair of a check (%s) ends it itself', async (name, giver, submit) => {
  const { id, taskCode } = task(name)
  // One result serves both requests, and `serviceMethod` is set at each call: 1 hands the repair
  // on, the empty one ends the check.
  const result = {
    id,
    issueRecords: findings(name, { ...defect(1), repairDesc: '已更换', dealPhotos: ['b.png'] }),
    remark: '',
    agencyName: '',
    serviceStationId: orgs.socialStation.id,
  }
  await person(giver)(api.subMitCheck, { ...result, serviceMethod: 1, checkOrderNo: taskCode })
  // The same manager, placed in the station that received the repair. It has to be dispatched and
  // started there anew, with type 0, as for a fresh check.
  const manager = person(at(cast.stationManager, orgs.socialStation))
  await manager(api.submitDispatch, { id, type: 0, examiner: '', examinerTel: cast.stationManager.phone })
  await manager(api.startInspection, { taskCode })
  await manager(submit, { ...result, serviceMethod: '' })
  expect(task(name)).toMatchObject({ status: 4, customerId: orgs.socialStation.id })
  decideApproval(taskCode, 'reject')
  // After a rejection the result can be sent again at once. After the next one the station gives
  // the examination up and starts it again, and both ways must lead back into approval.
  await manager(submit, { ...result, serviceMethod: '' })
  decideApproval(taskCode, 'reject')
  await manager(api.cancelCheck, { taskCode })
  await manager(api.startInspection, { taskCode })
  await manager(submit, { ...result, serviceMethod: '' })
  expect(task(name).status).toBe(4)
})

test("a station that repairs a truck doesn't read among its to-dos what the factory was refused before", async () => {
  const { id, taskCode } = task('outboundInApproval')
  const titles = async (who: Actor) => {
    return (await todosOf(person(who), taskCode)).map(one => one.title)
  }
  decideApproval(taskCode, 'reject', { comment: '照片不清' })
  expect(await titles(cast.headquarters)).toEqual([expect.stringMatching(/被驳回：照片不清）$/)])
  // Puts a minute between the rejection and the handing on, so that the two don't bear the same
  // time.
  setClock(now() + 60_000)
  await person(cast.headquarters)(api.subMitCheck, {
    id,
    checkOrderNo: taskCode,
    issueRecords: findings('outboundInApproval', defect(1)),
    serviceMethod: 1,
    serviceStationId: orgs.dealer.id,
    agencyName: '',
  })
  // The pattern ends right after the code, so a title with the old reason behind it would fail.
  expect(await titles(cast.stationManager)).toEqual([expect.stringMatching(/^待派工：出库检查 \w+$/)])
})

test('a check stands in the to-dos of whoever has its next step', async () => {
  const { id, taskCode } = task('newPatrol')
  const [factory, manager, examiner] = [cast.headquarters, cast.stationManager, cast.serviceAdvisor]
  // The first three characters of a title name the step, such as 待分配. Whoever has no to-do for
  // this check gives undefined.
  const stepOf = async (who: Actor) => (await todosOf(person(who), taskCode))[0]?.title.slice(0, 3)
  // The results come in the order factory, manager, examiner, and at each stage exactly one of
  // them has a step.
  const steps = () => Promise.all([factory, manager, examiner].map(stepOf))
  expect(await steps()).toEqual(['待分配', undefined, undefined])
  await person(factory)(api.sureBatchCheckOrder, {
    orgExtId: 13,
    taskCode: [taskCode],
    agencyName: '',
    customerId: orgs.dealer.id,
  })
  expect(await steps()).toEqual([undefined, '待派工', undefined])
  // A fixed time just before the dispatch, which the to-do must then show as its `submitTime`, in
  // place of the check's creation.
  setClock('2030-03-01 08:00')
  await person(manager)(api.submitDispatch, { id, type: 0, examiner: '', examinerTel: examiner.phone })
  expect(await steps()).toEqual([undefined, undefined, '待检查'])
  const list = await todosOf(person(examiner), taskCode)
  expect(list).toMatchObject([{ submitTime: '2030-03-01 08:00' }])
})

test('whoever decides about a check can open it', async () => {
  const { taskCode } = task('outboundInApproval')
  // The to-do of the decider leads to the detail page of the check, found by its code.
  expect(await todosOf(person(qualityHead), taskCode)).toMatchObject([
    { appUrl: `/serviceStation/newCheckOrder/outDetail?id=${taskCode}&isButton=0` },
  ])
})

test('whoever has refused a check in place of a colleague can open it once it was sent again', async () => {
  const [{ id, taskCode, examinerId }, chen] = [task('outboundInApproval'), person(cast.salesperson)]
  const { domainAccount: targetDomainAccount } = chen.member
  // The request is passed to a colleague from sales, who then rejects it in place of the first
  // decider.
  decideApproval(taskCode, 'transfer', { targetDomainAccount })
  decideApproval(taskCode, 'reject')
  // Asks for approval anew and lets the check point to the new request, in which the colleague has
  // had no part. His right to read must therefore come from the earlier one.
  checks.update(id, { approvalId: askToComplete(checks.get(id)!, examinerId!) })
  expect(await chen(api.getTaskOrderDetail, { taskCode })).toMatchObject({ data: { taskCode } })
})

test('a service order waits in the to-dos of the factory until its station is confirmed', async () => {
  const factory = person(cast.headquarters)
  const page = { pageNum: 1, pageSize: 10 }
  // Any order still on the list will do, so the test takes the first and follows it by its number.
  const [{ orderNo }] = (await factory(getOrderConfirmationList, { typeCode: 3, orderNo: '', ...page })).list
  const todos = () => todosOf(factory, orderNo)
  expect(await todos()).toMatchObject([
    { appUrl: `/serviceStation/orderConfirmation/index?typeCode=3&orderNo=${orderNo}` },
  ])
  const station = { agencyName: '', customerId: orgs.dealer.id, stationType: '' }
  await factory(batchDistributeStation, { ...station, taskCode: [orderNo], typeCode: 3 })
  // Confirming the station is all the factory had to do, so the to-do disappears.
  expect(await todos()).toEqual([])
})

test('the factory adds a check once, withdraws an undecided one, and confirms a station once', async () => {
  const factory = person(cast.headquarters)
  const vin = await factory(api.lastLetter, { lastLetter: 'T1000119' })
  await factory(api.addCheck, { vin, category: 1 })
  // The same truck and the same category, while the first check is still open.
  await refused(factory(api.addCheck, { vin, category: 1 }), '该车辆已有未完成的检查单')

  // `approvalId` is taken before the withdrawal, so that the old request can be looked up
  // afterwards and found withdrawn along with the check.
  const { id: checkId, approvalId } = task('outboundInApproval')
  await factory(api.withdrawCheck, { checkId })
  expect(task('outboundInApproval').status).toBe(2)
  await refused(factory(api.withdrawCheck, { checkId }), '该检查单当前不能撤回')
  expect(approvals.get(approvalId)!.state).toBe('withdrawn')

  const request = {
    taskCode: [demoCheckCode('newPatrol')],
    agencyName: '',
    customerId: orgs.dealer.id,
    typeCode: 4,
    stationType: '',
  }
  await factory(batchDistributeStation, request)
  expect(task('newPatrol')).toMatchObject({ status: 0, customerId: orgs.dealer.id })
  // The first request has moved the check out of the status that can be allocated, so the repeated
  // one is refused and names the code.
  await refused(factory(batchDistributeStation, request), `检查单 ${demoCheckCode('newPatrol')} 已分配`)
})
