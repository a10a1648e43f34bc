/*
 * Drives the service order endpoints as signed-in demo people and follows an order from transfer
 * and dispatch through departure, arrival and repair to completion, abnormal finish or evaluation.
 * Each test picks a demo order by name, moves it with the small form builders below, and reads the
 * outcome through an endpoint or straight from the collections. Several tests start from the same
 * named order in its first state, so they count on fresh demo data for each run. Refusals are
 * matched by their Chinese text, so rewording a message on the server fails tests here.
 */
import { expect, test } from 'vitest'
import { couponOrderStatus, getActiveOrderDetail, getVinCouponByVin } from '@/api/serviceStation/activeOrder'
import * as api from '@/api/serviceStation/serviceOrder'
import { getEvaluation, transWorkOrder } from '@/api/serviceStation/station'
import { isClosed, replyTypes } from '@/api/svcdesk/workOrders'
import { at, cast, orgs } from '@server/core/cast'
import { now, setClock } from '@server/core/clock'
import { seedAll } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { stationStaff } from '@server/stations/cast'
import { workOrders } from '@server/svcdesk/workOrders'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { trucks, truckWithVin } from '@server/trucks/trucks'
import { couponOrders } from '../activeOrder'
import { coupons } from '../coupons'
import { serviceOrders } from '.'
import { demoJobs, demoOrderId } from './cast'
import { kilometresBetween } from './trips'

/**
 * The callers are bound by position, so both lists must keep the same order. `leader` is the
 * engineer because the tests name him first when they dispatch, and the server makes the first of
 * the list the leader.
 */
const [manager, leader, second, factory] = [
  cast.stationManager,
  cast.engineer,
  cast.secondEngineer,
  cast.headquarters,
].map(person)
/**
 * Must equal the text with which `needOrderInWork` refuses an order whose repair status is not the
 * one that the step asks for.
 */
const changed = '状态已变化，请核对后再操作'

/**
 * Reads as the station's manager, so it is refused for an order of another station.
 */
const order = (id: number) => manager(api.getOrderShopDetail, { id })
const { userId } = cast.engineer
/**
 * The server stores this mileage as it is sent. The point matters later too: a change of
 * destination measures the distance from it.
 */
const departure = (workOrderId: number) => ({
  userId,
  workOrderId,
  actualMileage: 5,
  workerDepartAddress: '服务站',
  workerDepartLongitude: 120.08,
  workerDepartLatitude: 30.32,
})
/**
 * One form serves arrival, the start of the repair and the return from fetching a part. It has no
 * address, so the server looks one up from the coordinates.
 */
const arrival = (workOrderId: number) => ({
  userId,
  workOrderId,
  workerArriveLongitude: 120,
  workerArriveLatitude: 30.3,
})
/**
 * Every kind becomes one attachment with one demo photo. The kinds that a test passes depend on
 * the order: a rescue without `faultParts`, for example, is refused.
 */
const completion = (id: number, ...kinds: string[]): api.Completion => ({
  id,
  busiAttachDTOList: kinds.map(attachCode => ({ attachCode, attachUrlList: [demoPhoto(attachCode)] })),
  workerSceneFinishAddress: '',
  faultPartFirstLevel: '2',
  faultPartSecondLevel: '21',
  shutDownFlag: 0,
})
/**
 * The first id becomes the leader. Calling it without ids sends an empty list, which is how the
 * refusal of an empty crew is tested.
 */
const dispatch = (workOrderId: number, pictureType: api.DispatchKind, ...ids: number[]) =>
  manager(api.submitOutUser, { workOrderId, pictureType, workArray: ids.map(id => ({ id })) })

test('a station reaches only its own orders, the factory all', async () => {
  // With one row to a page, `total` can match the counts below only if it counts the matching
  // orders and not the rows returned.
  const page = { pageNum: 1, pageSize: 1 }
  await refused(order(demoOrderId('paid', orgs.socialStation.id)), '服务工单不存在')
  await refused(manager(api.orderListFactory, page), '您没有该操作的权限')
  expect((await factory(api.orderListFactory, page)).total).toBe(serviceOrders.all().length)
  expect((await manager(api.orderListShop, page)).total).toBe(
    serviceOrders.where('orgId', manager.member.orgId).length,
  )
})

test('a truck that is registered after its order was made is found by its plate', async () => {
  const { id, truckVin } = serviceOrders.get(demoOrderId('newRepair'))!
  // The test changes the truck alone and leaves the order as it was, so both the search and the
  // row have to show the truck's present plate.
  trucks.update(truckWithVin(truckVin)!.id, { plate: '浙A90017D' })
  const { list } = await manager(api.orderListShop, { orderNo: '浙A90017D', pageNum: 1, pageSize: 100 })
  expect(list.find(one => one.id === id)?.plate).toBe('浙A90017D')
})

test('a truck is repaired at the station that its order was handed to, or rescued where it stands', async () => {
  const workOrderId = demoOrderId('newRescue')
  // Read by the factory, because the order leaves the first station and that station's manager can
  // then no longer open it.
  const read = async () => (await factory(api.getOrderDetail, { id: workOrderId })).baseInfo
  const { truckLocationAddress } = await read()
  const transfer = { workOrderId, changeReason: '人手不足' }
  await manager(transWorkOrder, { ...transfer, serviceStationId: orgs.socialStation.id, type: 'IN_REPAIR' })
  const repair = await read()
  // For a repair at the station, the truck's address is that of the station which now has the
  // order.
  expect(repair.truckLocationAddress).toBe(repair.serviceStationAddress)
  // Fixes the time of the second transfer, so that the to-do below can be matched to the minute.
  setClock('2030-03-01 08:00')
  await person(at(cast.stationManager, orgs.socialStation))(transWorkOrder, {
    ...transfer,
    serviceStationId: orgs.dealer.id,
    type: 'OUT_REPAIR',
  })
  // Turning back into a rescue brings up the place noted at first, so the transfer to a workshop
  // must not have overwritten it.
  expect(await read()).toMatchObject({ truckLocationAddress })
  const { orderNo: condition } = serviceOrders.get(workOrderId)!
  const list = await todosOf(manager, condition)
  const title = expect.stringMatching(/（转派原因：人手不足）$/)
  expect(list).toMatchObject([{ submitTime: '2030-03-01 08:00', title }])
})

test('a crew that is to rescue a truck which was to come in asks its customer where it stands', async () => {
  const workOrderId = demoOrderId('newRepair')
  const serviceStationId = orgs.socialStation.id
  await manager(transWorkOrder, {
    workOrderId,
    serviceStationId,
    changeReason: '无法行驶',
    type: 'OUT_REPAIR',
  })
  // This order came in as a repair at the station, so there is no rescue place to show, and the
  // station's own address would mislead the crew. The field tells them to ask the customer
  // instead.
  const { baseInfo } = await factory(api.getOrderDetail, { id: workOrderId })
  expect(baseInfo.truckLocationAddress).toBe('请联系客户确认救援地点')
})

test('a rescue goes step by step, each once and by its leader', async () => {
  const id = demoOrderId('newRescue')
  // The type and the empty reason do not matter here, as both uses below are to be refused: the
  // first for its station, the second because the order is already dispatched.
  const passOn = (serviceStationId: number) =>
    manager(transWorkOrder, { workOrderId: id, serviceStationId, type: 'IN_REPAIR', changeReason: '' })
  await refused(passOn(orgs.dealer.id), '不能转派给本服务站')
  await refused(dispatch(id, 'dispatchWorker'), '请选择派工人员')
  await refused(dispatch(id, 'dispatchWorker', cast.socialEngineer.userId), '所选人员不能派工')
  await dispatch(id, 'dispatchWorker', cast.engineer.userId, cast.secondEngineer.userId)
  await refused(passOn(orgs.socialStation.id), '该工单当前不能转派')
  // The second engineer belongs to the crew and the repair status is right, so only the rule that
  // a rescue is moved on by its leader can refuse him.
  await refused(second(api.startOff, departure(id)), '当前订单已派工')
  // Arrival needs `HAVE_DEPART`, and the order has only been dispatched.
  await refused(leader(api.arriveOff, arrival(id)), changed)
  await leader(api.startOff, departure(id))
  await refused(leader(api.startOff, departure(id)), changed)
  // The order is still `DISPATCHED`, but the crew has left, so its repair status is past the first
  // one, which a change of crew requires.
  await refused(dispatch(id, 'reassignWorker', cast.secondEngineer.userId), '该工单当前不能改派')
  await leader(api.arriveOff, arrival(id))
  await refused(
    leader(api.outRepairCompleted, completion(id, 'truckNameplates', 'faultParts')),
    '请先开始维修',
  )
  await leader(api.startRepair, arrival(id))
  // Functions rather than started calls, since each is run more than once and must meet the order
  // as it stands at that moment.
  const [fetchPart, comeBack] = [
    () => leader(api.secondaryPickupstartOff, { ...departure(id), remark: '缺件' }),
    () => leader(api.secondaryPickuparrive, arrival(id)),
  ]
  await refused(comeBack(), '该工单没有进行中的二次取件')
  await fetchPart()
  // One trip for parts is allowed per order: the start mark is already set, and it would refuse
  // another trip even after the return.
  await refused(fetchPart(), '该工单不能二次取件')
  await comeBack()
  await refused(comeBack(), '该工单没有进行中的二次取件')
  await refused(leader(api.outRepairCompleted, completion(id, 'truckNameplates')), '故障部位不能为空')
  await leader(api.outRepairCompleted, completion(id, 'truckNameplates', 'faultParts'))
  expect(await order(id)).toMatchObject({ status: 'FINISHED_IN_STATION', repairStatusCode: 4 })
})

test('a crew that is sent elsewhere on its way notes how far that is', async () => {
  const id = demoOrderId('rescueDrives')
  // The demo order has already departed, so the point of departure is there and the assertions
  // below hold.
  const { workerDepartLongitude: longitude, workerDepartLatitude: latitude } = await order(id)
  const from = { longitude: longitude!, latitude: latitude! }
  const to = { longitude: 120.9, latitude: 30.9 }
  await leader(api.updateDestination, { ...to, workOrderId: id, address: '嘉兴服务区' })
  // The distance runs from the recorded departure to the new destination and replaces the mileage
  // that was entered before.
  expect((await order(id)).actualMileage).toBe(kilometresBetween(from, to))
})

test('other orders begin at the truck; one that was driven to is completed from there', async () => {
  await dispatch(demoOrderId('newRepair'), 'dispatchWorker', cast.engineer.userId)
  // 2 is the status of a crew that has arrived: a repair at the station skips the drive, so
  // `startRepair` can follow the dispatch directly.
  expect((await order(demoOrderId('newRepair'))).repairStatusCode).toBe(2)

  const id = demoOrderId('upgrade')
  await leader(api.startOff, departure(id))
  await leader(api.arriveOff, arrival(id))
  // Completed straight after arrival. This kind of order needs no `startRepair`, while the rescue
  // above is refused without it.
  expect(await leader(api.outRepairCompleted, completion(id, 'truckNameplates', 'truckFront'))).toBe(true)
})

test('whoever can be sent out can also do the work, and only the crew and dispatchers may give it up', async () => {
  const id = demoOrderId('newRepair')
  const adviser = person(cast.serviceAdvisor)
  const canGiveUp = async (who: typeof leader) =>
    (await who(api.getOrderShopDetail, { id })).canAbnormalFinish
  await dispatch(id, 'dispatchWorker', cast.serviceAdvisor.userId)
  await adviser(api.startRepair, arrival(id))
  // `Promise.all` keeps the order of the callers: the adviser is the crew, the manager may
  // dispatch, and the engineer is neither on this order.
  expect(await Promise.all([adviser, manager, leader].map(canGiveUp))).toEqual([true, true, false])
  await refused(
    leader(api.submitAbnorm, { workOrderId: id, abnormalOption: '1', abnormalDesc: '' }),
    /只有该工单的维修人员/,
  )
})

test('the head of a station without engineers goes himself', async () => {
  const { head } = stationStaff.wenzhou
  // Hands the order to the head's station directly in the store, since `submitOutUser` accepts
  // only staff of the station that holds the order.
  const { id } = serviceOrders.update(demoOrderId('newRepair'), { orgId: head.orgId })
  const who = person(head)
  // The offered list goes unchanged into the dispatch, which also proves that its `id` is the user
  // id that the dispatch compares.
  const { list } = await who(api.canOutUser, { groupId: api.dispatchGroups.company })
  await who(api.submitOutUser, { workOrderId: id, pictureType: 'dispatchWorker', workArray: list })
  await who(api.startRepair, arrival(id))
  expect(serviceOrders.get(id)!.leaderId).toBe(head.userId)
})

test('a call tells that the repair is done which was issued for it', async () => {
  const id = demoOrderId('rescueRepairs')
  const { orderNo: issuedNo } = serviceOrders.get(id)!
  // Any call that is still open will do. What ties it to the order is the reply added below,
  // through its `issuedNo`.
  const { id: callId, replies } = workOrders.find(one => !isClosed(one))!
  const issued = {
    replyType: replyTypes.message,
    memberId: leader.member.id,
    at: now(),
    content: '',
    images: [],
    issuedNo,
  }
  // Earlier replies are kept and the new one is added at the end, so the report of the completion
  // must come last of all.
  workOrders.update(callId, { replies: [...replies, issued] })
  await leader(api.outRepairCompleted, completion(id, 'truckNameplates', 'faultParts'))
  expect(workOrders.get(callId)!.replies.at(-1)!.content).toBe(`服务工单 ${issuedNo} 已现场完工`)
})

test('a completion uses up the chosen coupon, and frees the one that was preset', async () => {
  const id = demoOrderId('maintenance')
  // The VIN is a filler that fits no truck. The coupons are found through the order.
  const usable = async () =>
    (await leader(getVinCouponByVin, { vin: 'any', workOrderId: id })).flatMap(one =>
      one.issueList.map(issue => issue.id),
    )
  const [preset, other, chosen] = await usable()
  await leader(api.outRepairCompleted, {
    ...completion(id, 'truckNameplates', 'odometer'),
    issueId: chosen,
    vehicleType: 'TRACTOR',
  })
  // Only the chosen coupon has gone. The preset one, which the order held before, is still on
  // offer.
  expect(await usable()).toEqual([preset, other])
  expect((await order(id)).couponIssueId).toBe(chosen)
})

test('a coupon that is used with another model stays in the order that sold it', async () => {
  const id = demoOrderId('maintenance')
  const sale = couponOrders.find(
    one => one.orgId === orgs.dealer.id && one.status === couponOrderStatus.paid,
  )!
  // The first coupon of the paid sale is used up. Another of the same sale stays untouched for the
  // comparison at the end.
  const [coupon] = coupons.where('couponOrderId', sale.id)
  const complete = () =>
    leader(api.outRepairCompleted, {
      ...completion(id, 'truckNameplates', 'odometer'),
      issueId: coupon.id,
      vehicleType: 'DUMPER',
    })
  await refused(complete(), '该优惠券不可用') // another truck's coupon
  const { truckVin } = await order(id)
  // Binds the coupon to the truck of the order, so that the same completion which was just refused
  // now passes.
  coupons.update(coupon.id, { refVin: truckVin })
  await complete()
  await refused(leader(api.updateServiceOrderVin, { workOrderId: id, truckVin }), /不能修改车架号/)
  const [line] = (await manager(getActiveOrderDetail, { id: sale.id })).couponOrderItemDTOList
  // The used coupon stays beside the bound one in its sale, although the completion named another
  // model.
  expect(line.couponIssueDTOList.map(one => one.statusStr)).toEqual(['已使用', '已绑定'])
})

test('a coupon is free again when its order turns to another truck, or is given up', async () => {
  const [corrected, givenUp] = [orgs.dealer.id, orgs.socialStation.id].map(orgId =>
    demoOrderId('maintenance', orgId),
  )
  // Counts the coupons that point to each order: 1 means held, 0 means free.
  const held = () => [corrected, givenUp].map(id => coupons.all(one => one.workOrderId === id).length)
  const correctTo = async (id: number) =>
    leader(api.updateServiceOrderVin, { workOrderId: corrected, truckVin: (await order(id)).truckVin })
  // Entering the VIN that the order already has is no change of truck and must not release the
  // coupon.
  await correctTo(corrected)
  await person(cast.socialEngineer)(api.submitAbnorm, {
    workOrderId: givenUp,
    abnormalOption: '1',
    abnormalDesc: '',
  })
  // An application to give up is not yet a decision, so that order keeps its coupon until the
  // approval below.
  expect(held()).toEqual([1, 1])
  // The paid order belongs to another truck, so its VIN makes the server release the coupon.
  await correctTo(demoOrderId('paid'))
  decideApproval(`${(await factory(api.getOrderDetail, { id: givenUp })).baseInfo.orderNo} 异常完工`)
  expect(held()).toEqual([0, 0])
})

test('a draft holds only stored files, and reading it clears nothing', async () => {
  const id = demoOrderId('rescueRepairs')
  // The same address goes into both fields, so the draft can be compared whole when it comes back.
  const draft = (address: string) => [{ dicCode: 'faultParts', avatar: [address], trueAvatar: [address] }]
  const address = `http://localhost${demoPhoto('水泵')}`
  // A `blob:` address lives only in the browser that made it, so nobody else could open the photo
  // later.
  await refused(
    leader(api.cachePhotosInfo, { id, urlImg: draft('blob:local') }),
    '文件未上传成功，请删除后重新上传',
  )
  await leader(api.cachePhotosInfo, { id, urlImg: draft(address) })
  // An empty list is a read. If it cleared the draft, the next call would show that, which is why
  // it is sent twice.
  await leader(api.cachePhotosInfo, { id, urlImg: [] })
  expect((await leader(api.cachePhotosInfo, { id, urlImg: [] })).urlImg).toEqual(draft(address))
})

// The last column is the mark that the order shows: 满意 gives 1 and 非常不满意 gives 2, while a middling
// or an anonymous answer leaves none.
test.each<[string, 'N' | 'Y', number | undefined]>([
  ['满意', 'N', 1],
  ['一般', 'N', undefined],
  ['非常不满意', 'N', 2],
  ['非常不满意', 'Y', undefined],
])(
  'at an order stands that its customer finds it %s (anonymous: %s)',
  async (maintenanceResult, anonymous, customerComment) => {
    // Only the photo varies between the calls. By default it is a stored one, which the server
    // accepts.
    const evaluate = (serviceId: number, picUrl = demoPhoto('维修现场')) =>
      leader(getEvaluation, {
        serviceId,
        franchiseesId: orgs.dealer.id,
        maintenanceType: 'IN_REPAIR',
        serviceType: 'REPAIR',
        subjectsGrade: '',
        anonymous,
        hasMaterial: 'Y',
        rescueArrivalTime: '',
        maintenanceWaitTime: '小于30分钟',
        maintenanceTime: '合理完成',
        maintenanceResult,
        maintenanceResultReason: '服务态度',
        finalEvaluation: '等了很久',
        picUrl,
      })
    const id = demoOrderId('toEvaluate')
    // Comes before the valid evaluation on purpose: a refused one must leave no trace, or the next
    // call would fail with 该工单已评价.
    await refused(evaluate(id, 'https://elsewhere.example/a.png'), /文件未上传成功/)
    await evaluate(id)
    expect((await order(id)).customerComment).toBe(customerComment)
    await refused(evaluate(id), '该工单已评价')
    await refused(evaluate(demoOrderId('rescueArrived')), '工单完工后才能评价')
  },
)

test("the crew's to-dos follow its orders", async () => {
  const titles = async (queryType: 'MY_PENDING' | 'MY_FINISH') =>
    (await todosOf(leader, 'WO', queryType)).map(one => one.title)
  // The third entry of a demo job is the text that its to-do carries as title, so the first two
  // are skipped.
  const [, , driving] = demoJobs.rescueDrives
  expect(await titles('MY_FINISH')).toContain(demoJobs.completed[2])
  expect(await titles('MY_PENDING')).toContain(driving)
  await leader(api.submitAbnorm, {
    workOrderId: demoOrderId('rescueDrives'),
    abnormalOption: '2',
    abnormalDesc: '',
  })
  // The to-do goes as soon as the application is sent, without waiting for the factory's decision.
  expect(await titles('MY_PENDING')).not.toContain(driving)
})

test('a crew keeps its tracker while the factory decides whether it may give up', async () => {
  const [givenUp, other] = [demoOrderId('rescueRepairs'), demoOrderId('rescueWaits')]
  const { gpsId, orderNo } = await order(givenUp)
  await leader(api.submitAbnorm, { workOrderId: givenUp, abnormalOption: '2', abnormalDesc: '' })
  // Another order asks for the same tracker. It is not that order's own, so the server has to find
  // it free.
  const depart = () => leader(api.startOff, { ...departure(other), gpsId })
  await refused(depart(), '该GPS当前不可用')
  // The approval ends the first order, and with that its hold on the tracker. The same departure
  // then succeeds.
  decideApproval(`${orderNo} 异常完工`)
  await depart()
})

test.each([
  ['completion', 'ABNORMAL_FINISH'],
  ['reject', 'DISPATCHED'],
] as const)('an abnormal finish waits for the factory: %s', async (decision, status) => {
  const workOrderId = demoOrderId('rescueDrives')
  const giveUp = (abnormalOption: string) =>
    leader(api.submitAbnorm, { workOrderId, abnormalOption, abnormalDesc: '' })
  // A refused reason leaves the order `DISPATCHED`, so the next application still goes through.
  await refused(giveUp('0'), '请选择异常完工原因')
  await giveUp('2')
  const { orderNo } = await order(workOrderId)
  decideApproval(`${orderNo} 异常完工`, decision, { comment: '配件明早到' })
  expect((await order(workOrderId)).status).toBe(status)
  // A refusal puts the order back to work and gives the crew a to-do ending in the factory's
  // comment. An approval leaves none.
  expect((await todosOf(leader, orderNo)).map(one => one.title)).toEqual(
    status === 'DISPATCHED' ? [expect.stringMatching(/（异常完工被驳回：配件明早到）$/)] : [],
  )
})

test('a refused application is to be sent again only while its repair goes on', async () => {
  const wu = person(cast.stationManager)
  const id = demoOrderId('rescueRepairs')
  const { orderNo, contactMan } = serviceOrders.get(id)!
  // The order's id, number and customer were read before this and are used after it, so seeding
  // again has to yield the same values.
  seedAll()
  const engineer = person(cast.engineer)
  // Searched by customer, which also finds to-dos of other kinds, so only service applications are
  // counted.
  const waiting = async () =>
    (await todosOf(engineer, contactMan)).filter(one => one.bizTypeDesc === '服务申请').length
  expect(await waiting()).toBe(1)
  await wu(api.submitAbnorm, { workOrderId: id, abnormalOption: '1', abnormalDesc: '' })
  // While the factory decides, the order is not in repair, so the refused application stops asking
  // to be sent again. The refusal below brings it back.
  expect(await waiting()).toBe(0)
  decideApproval(orderNo, 'reject')
  expect(await waiting()).toBe(1)
})
