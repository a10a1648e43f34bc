/*
 * Calls the API as members of the demo cast and checks the outcome through other calls or straight
 * in the server's collections. Most tests take the truck `atGate`, whose order is ready to ship,
 * and follow its path: hold it or let it out at the gate, sign for it, then look at its order,
 * receipt or journey. The last ones turn to key parts, receipt signers, oil orders and inspection
 * counts. Each test counts on untouched demo data, since a dispatch left over from an earlier test
 * would make the gate refuse a different one.
 */
import { expect, it } from 'vitest'
import { getWarnStatisticsData } from '@/api/futureMade/inspectionReport'
import { getVisualizationDetail } from '@/api/futureMade/orderVisibility'
import * as leave from '@/api/marketing/deliveryOperation'
import {
  confirmCarShipOut,
  getCarShioHistoryList,
  getCarShipOutInfo,
  reportDispatchException,
} from '@/api/marketing/outScanCode'
import * as scans from '@/api/marketing/scanVerification'
import { relatedOrderList, visualizationBasicProgress } from '@/api/marketing/salesContract'
import {
  deliveTypes,
  queryContractTransport,
  queryReceiptList,
  receiptStatuses,
} from '@/api/marketing/shippingReceipt'
import { getIssueDetails, myOrderList } from '@/api/svcdesk/workOrders'
import { cast } from '@server/core/cast'
import { now, nowText, setClock } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { orderWithVin, saleOrders } from '@server/marketing/contracts/orders'
import { ordersWithoutReceipt, receipts } from '@server/marketing/contracts/receipts'
import { person, phoneOf, refused, todosOf } from '@server/testing'
import { demoVin, truckWithVin } from '@server/trucks/trucks'
import { deliveries, deliveryOf } from './records'

/**
 * `liu` has the role `signConfirmer` besides `delivery`, while `gao` has `delivery` alone. A sign
 * by `liu` therefore ends with status 2, the same call by `gao` with status 1.
 */
const [liu, gao, lin] = [cast.headquarters, cast.factoryClerk, cast.serviceAdvisor].map(person)
/**
 * The last eight characters of `withTwin` also end the VIN of another demo truck, so they match
 * two. The order of `inProduction` is too early to be shipped.
 */
const [atGate, withTwin, inProduction] = [616_040, 616_051, 616_052].map(demoVin)

const letOut = (who = gao, fields: Partial<Parameters<typeof confirmCarShipOut>[0]> = {}) =>
  who(confirmCarShipOut, { vin: atGate, exactQuery: 1, truckDispatchType: 1, imgList: [], ...fields })
/**
 * Without an `id`, the empty fields leave the details of an earlier sign as they are. On a first
 * sign, the server fills in the empty time itself.
 */
const sign = (who: typeof liu, fields: Partial<leave.TruckSignRecord> = {}) =>
  who(leave.confirmSign, { truckVin: atGate, signTime: '', attachments: [], remark: '', ...fields })

it('ships a truck once, and keeps its sign when it goes out again as before', async () => {
  const imgList = [demoPhoto('铭牌')]
  await letOut(gao, { imgList })
  await sign(gao)
  const { truckDispatchRecord } = await gao(getCarShipOutInfo, { vin: atGate })
  // The pictures are read back from the record because the gate takes a repeat only if type and
  // pictures equal the stored ones. The repeat replaces the dispatch, and since a delivery exists
  // already, no second one with a blank sign is added.
  await letOut(liu, { imgList: truckDispatchRecord!.imgList })
  expect(deliveries.all(one => one.vin === atGate)).toMatchObject([{ sign: { status: 1 } }])
  expect(orderWithVin(atGate)!.status).toBe('待签收')
  // Each variant differs from the stored dispatch in one point, the first in its type and the
  // second in its pictures. One difference is enough to make it a second dispatch.
  for (const changed of [{ truckDispatchType: 3, imgList }, { imgList: [] }])
    await refused(letOut(gao, changed), /确认该车出门（销售发车）/)
})

it('passes on what the gate reports to the service centre', async () => {
  await gao(reportDispatchException, { type: 1, imgList: [demoPhoto('铭牌')] })
  const { list } = await lin(myOrderList, { status: 0, pageNum: 1, pageSize: 50 })
  // The report names no truck. Its text is built from the dispatch type, so type 1 can be found by
  // "销售发车".
  const { id } = list.find(one => one.content === '主机出门异常：销售发车')!
  const { attachment, customerName } = await lin(getIssueDetails, { id })
  expect([attachment.imageList?.length, customerName]).toEqual([1, gao.member.name])
})

it('tells the salesman why his truck is held back, and when it leaves all the same', async () => {
  const chen = person(cast.salesperson)
  const pushes = await phoneOf(chen)
  const { id, contractId } = orderWithVin(atGate)!
  const inContract = async () =>
    (await chen(relatedOrderList, { contractId, keyword: atGate, pageNum: 1, pageSize: 1 })).list[0]
  const state = async () => (await chen(getVisualizationDetail, { id: String(id) })).basicInfo.orderStatusName
  await gao(leave.noNeedlRelease, { vin: atGate, notDeliverTruckReasonValue: '2', remark: '' })
  // The push may arrive after the call has returned, so the test polls for it instead of reading
  // the phone once.
  await expect.poll(() => pushes.at(-1)).toContain(`${atGate} 暂不发车：尾款未到`)
  expect(await state()).toBe('暂不发车：尾款未到')
  expect(await inContract()).toMatchObject({ orderStatusName: '暂不发车', holdReason: '尾款未到' })
  // A hold doesn't stop the gate. The handler notes the hold before it posts the shipment, and
  // tells the salesman afterwards only if the posting succeeded.
  await letOut()
  expect(await state()).toBe('待签收')
  await expect.poll(() => pushes.at(-1)).toContain(`${atGate} 已发车`)
})

it('lends a truck to a fair without delivering it, and lets it out to its buyer as soon as it is back', async () => {
  await letOut(gao, { truckDispatchType: 4 })
  expect(deliveryOf(atGate)).toBeUndefined()
  await refused(letOut(), /展会用车/)
  // One full hour is the least after which a lent truck counts as back. Its order must also still
  // be "待发货", which holds because a loan posts no shipment.
  setClock(now() + 60 * 60_000)
  expect(await gao(getCarShipOutInfo, { vin: atGate, exactQuery: 1 })).toMatchObject({ hasDispatch: false })
  // Without `exactQuery` the gate looks up the last dispatch itself, so the loan still shows here,
  // while the call above with the flag finds the truck back in the yard.
  const inHistory = await gao(getCarShipOutInfo, { vin: atGate })
  expect(inHistory).toMatchObject({ hasDispatch: true, truckDispatchType: 4 })
  await letOut()
  expect(deliveryOf(atGate)).toBeDefined()
  const { list } = await gao(getCarShioHistoryList, { vin: atGate, pageNum: 1, pageSize: 10 })
  // The newest dispatch comes first, so the sale with its destination precedes the loan.
  expect(list.map(one => Boolean(one.destination))).toEqual([true, false]) // the loan to the fair has none
})

it('asks for no engineer to hand over a truck that its buyer has fetched, though it was to be delivered', async () => {
  const chen = person(cast.salesperson)
  const { id: orderId, deliveType } = orderWithVin(atGate)!
  expect(deliveType).toBe(deliveTypes.delivered)
  // Type 2 makes the gate post the shipment as fetched, whatever the order had agreed. The
  // progress and the receipt list must both follow the gate.
  await letOut(gao, { truckDispatchType: 2 })
  const { deliverProcess } = await chen(visualizationBasicProgress, { orderId })
  expect(deliverProcess?.description).toBe('客户自提')
  const { list } = await chen(queryReceiptList, {
    receiptStatus: receiptStatuses.lookUp,
    vinOrContractNumber: atGate,
    pageNum: 1,
    pageSize: 10,
  })
  expect(list).toMatchObject([{ deliveType: deliveTypes.fetched }])
})

it.each([
  ['an unknown code', '未找到该车架号的销售订单'],
  [inProduction, '订单生产中，不能发货过账'],
])('lets %s out, and says why its shipment is not posted', async (vin, checkoutFailureReason) => {
  // An exact query falls back to the scanned text when no truck is known by it, so even this code
  // gets a dispatch. The failed posting is kept as a text in that dispatch and doesn't refuse the
  // call.
  await letOut(gao, { vin })
  const { truckDispatchRecord } = await gao(getCarShipOutInfo, { vin })
  expect(truckDispatchRecord).toMatchObject({ hasCheckoutSuccess: false, checkoutFailureReason })
  expect(deliveryOf(vin)).toBeUndefined()
})

it('posts the shipment of a truck that goes out again once its order allows it', async () => {
  await letOut(gao, { vin: inProduction })
  saleOrders.update(orderWithVin(inProduction)!.id, { status: '待发货' })
  // The same type and pictures as before count as a repeat, which tries the posting again. The
  // dispatch is replaced as a whole, so the operator changes from `gao` to `liu` and the old
  // failure goes.
  await letOut(liu, { vin: inProduction })
  const { truckDispatchRecord } = await gao(getCarShipOutInfo, { vin: inProduction })
  expect(truckDispatchRecord).toMatchObject({
    hasCheckoutSuccess: true,
    dispatchOperator: liu.member.name,
  })
  expect(deliveryOf(inProduction)).toBeDefined()
})

it.each([
  [' ', '车架号不能为空'],
  [withTwin.slice(-8), '请输入完整车架号'],
  ['00000000', '未查询到'],
])('refuses the typed text "%s" at the gate', (vin, message) =>
  refused(letOut(gao, { vin, exactQuery: 0 }), new RegExp(message)),
)

it('finds a whole VIN, though a scanned code ends in it', async () => {
  // The scanned text is stored as it is, so the gate now knows two codes that end in this VIN. The
  // full match must win, or the search would be refused as ambiguous.
  await letOut(gao, { vin: `VIN:${atGate}` })
  expect(await gao(getCarShipOutInfo, { vin: atGate, exactQuery: 0 })).toMatchObject({ hasDispatch: false })
  // Lower case and a space after every four characters imitate a VIN copied from paper. Both kinds
  // of query must still find it.
  const inGroups = atGate.toLowerCase().replace(/.{4}/g, '$& ')
  for (const exactQuery of [0, 1])
    expect(await gao(getCarShipOutInfo, { vin: inGroups, exactQuery })).toMatchObject({ vin: atGate })
})

it("asks the confirmer about a carrier's sign, of which a new sign wipes nothing", async () => {
  const todos = (who: typeof liu) => todosOf(who, atGate)
  const given = { signTime: nowText(), attachments: [{ url: demoPhoto('签收单') }], remark: '完好' }
  await letOut()
  setClock(now() + 10 * 86_400_000)
  await sign(gao, given)
  const [todo, ...others] = [...(await todos(liu)), ...(await todos(gao))]
  expect([todo.submitTime > given.signTime, others]).toEqual([true, []])
  // The confirmer sends nothing but empty fields and no `id`. Time, pictures and remark of the
  // carrier's sign stay, and only the status moves to 2.
  await sign(liu)
  expect(deliveryOf(atGate)!.sign).toMatchObject({ ...given, status: 2 })
  expect(await todos(liu)).toEqual([])
  // With the `id` of the delivery, the call edits that sign, and an empty list then really removes
  // the attachments.
  await sign(liu, { id: deliveryOf(atGate)!.id })
  expect(deliveryOf(atGate)!.sign.attachments).toEqual([])
})

it('goes by who signs, and lets only a confirmer change a confirmed sign', async () => {
  await refused(sign(liu), /尚未发车/)
  await letOut()
  // The first delivery belongs to another truck, so `id` and `truckVin` contradict each other.
  await refused(sign(liu, { id: deliveries.all()[0].id }), /不符/)
  await refused(sign(liu, { signTime: '2099-01-01 00:00:00' }), /不能晚于/)
  // The status sent along has no effect: `gao` asks for 2 and the order stays open, `liu` asks for
  // 1 below and the sign is confirmed all the same.
  await sign(gao, { status: 2 })
  expect(orderWithVin(atGate)!.status).toBe('待签收')
  await sign(liu, { status: 1 })
  await refused(sign(gao), /已确认签收/)
  await sign(liu, { remark: '补充说明' })
  expect(ordersWithoutReceipt()).toContainEqual(expect.objectContaining({ vin: atGate, status: '已完成' }))
  const { list } = await person(cast.salesperson)(queryReceiptList, {
    receiptStatus: receiptStatuses.lookUp,
    vinOrContractNumber: atGate,
    pageNum: 1,
    pageSize: 10,
  })
  expect(list).toMatchObject([{ actualReceiptDate: orderWithVin(atGate)!.signedAt!.slice(0, 10) }])
})

it('is there for its salesman as soon as the carrier has signed', async () => {
  const journey = async () =>
    (await person(cast.salesperson)(queryContractTransport, { list: atGate })).data!.list
  await letOut()
  expect(await journey()).toMatchObject([{ deliveryStatusName: '运输中' }])
  await sign(gao)
  // The journey is counted up to the sign time, not up to now, so three more days leave it at
  // zero.
  setClock(now() + 3 * 86_400_000)
  expect(await journey()).toMatchObject([{ deliveryStatusName: '已送达', deliveryDuration: '0天0小时' }])
})

it('has one sign time in the list, the order and the truck, also a corrected one, and counts no journey backwards', async () => {
  await letOut()
  await sign(liu)
  expect(deliveryOf(atGate)!.sign.signTime).toBe(orderWithVin(atGate)!.signedAt)
  // This time lies before the shipment. The difference would be negative, and the list shows zero
  // instead.
  await sign(liu, { signTime: '2020-03-02 10:00:00' })
  expect(truckWithVin(atGate)).toMatchObject({ stage: 'delivered', deliveredOn: '2020-03-02' })
  const { data } = await person(cast.salesperson)(queryContractTransport, { list: atGate })
  expect(data!.list).toMatchObject([{ signTime: '2020-03-02 10:00:00', deliveryDuration: '0天0小时' }])
})

it('holds back no truck that has left, and takes no sheets for one that has not', async () => {
  const addSheets = () =>
    gao(leave.batchAaddReleaseFile, {
      dataList: [{ vin: atGate }],
      fileList: [{ receiptPhotoUrl: demoPhoto('权证签收单') }],
    })
  await refused(addSheets(), `车辆${atGate}尚未发车`)
  await letOut()
  await addSheets()
  const hold = { vin: atGate, notDeliverTruckReasonValue: '2', remark: '' }
  await refused(gao(leave.noNeedlRelease, hold), '该车辆已发车')
})

it('refuses checks and sheets for no truck, and a check with something unmarked', async () => {
  const { data } = await gao(leave.batchCertcheckQuery, { vinList: [atGate] })
  const reqList = [{ ...data![0], status: '1' as const }]
  // The rows go back as they were queried, with their items unmarked, so the overall status "1"
  // isn't enough.
  await refused(gao(leave.batchCertCheck, { reqList }), /未点检/)
  await refused(gao(leave.batchCertCheck, { reqList: [] }), /请先选择车辆/)
  await refused(gao(leave.batchAaddReleaseFile, { dataList: [], fileList: [] }), /请先选择车辆/)
})

it('shows the codes of key parts in the order, and takes away those that come empty', async () => {
  const truck = { vinCode: inProduction, modelCode: 'KT6-423', modelCodeTitle: '' }
  await gao(scans.saveCarMessage, { ...truck, tboxId: 'TB1', engineCode: 'E1', frontAxle: 'F1' })
  // Null leaves "TB1" alone, "E2" replaces "E1", and the empty text removes "F1", which leaves two
  // codes.
  await gao(scans.saveCarMessage, { ...truck, tboxId: null, engineCode: 'E2', frontAxle: '' })
  const { criticalParts } = await gao(getVisualizationDetail, { id: String(orderWithVin(inProduction)!.id) })
  expect(criticalParts!.map(one => one.serialNumber)).toEqual(['TB1', 'E2'])
})

it('names whoever has sealed the receipt as the one who signed for the customer, and none of our own people', async () => {
  const signerOf = async (vin: string) =>
    (await gao(getVisualizationDetail, { id: String(orderWithVin(vin)!.id) })).basicInfo.signaturePerson
  const { receiptVinDTOS, contractSignatureRecordDTOList: parties } = receipts.find(
    one => one.status === '电子已签章',
  )!
  // The name comes from the first party's signer on the receipt. A sign entered by `liu`, as
  // below, yields no name.
  expect(await signerOf(receiptVinDTOS[0].truckVin)).toBe(parties![0].signer!.individualName)
  await letOut()
  await sign(liu)
  expect(await signerOf(atGate)).toBeUndefined()
})

it("writes off only a customer's own oil order, and that once", async () => {
  const writeOff = (userId: string) => lin(scans.SubmitWriteOffOrder, { id: '15', userId, userToken: '1' })
  // Order 15 belongs to user 7. A wrong user gets the same answer as a missing order.
  await refused(writeOff('8'), '订单不存在')
  await writeOff('7')
  await refused(writeOff('7'), '该订单已核销')
})

it("counts a day's inspections alike in the summary and both tables", async () => {
  const report = await gao(getWarnStatisticsData, { currDate: nowText().slice(0, 10) })
  // Without this, a report full of zeros would pass the sums below.
  expect(report.unQualified).toBeGreaterThan(0)
  for (const rows of [report.regionList!, report.warnSubTypeList!])
    for (const field of ['total', 'inCheck', 'unCheck', 'unQualified'] as const)
      expect(rows.reduce((sum, row) => sum + row[field], 0)).toBe(report[field])
})
