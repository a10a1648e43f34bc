/*
 * Checks parts orders, intention orders, addresses and the stock search through the endpoints, as
 * the staff of two stations. Most tests arrange records directly in the collections, then act as a
 * person and look at answers, to-dos and available stock. Refusals are matched by a piece of their
 * message, so rewording a message can break a test. `deliver` and `scan` carry the usual path of a
 * part: prepare it, scan it out at one station and in at the other.
 */
import { expect, test } from 'vitest'
import { Addantifake, addMaterNo, Deleteantifake, searchantiFakeQuery } from '@/api/serviceStation/antiFake'
import * as wishes from '@/api/serviceStation/intention'
import * as shipping from '@/api/serviceStation/partStation'
import { getPartsInventoryList, type StockQuery } from '@/api/serviceStation/stock'
import { at, cast, orgs } from '@server/core/cast'
import { nowText, setClock } from '@server/core/clock'
import { newId } from '@server/core/database'
import { person, refused, todosOf } from '@server/testing'
import { traceCode } from './antiFake'
import { intentions } from './intentions'
import { shopOrders, type ShopOrder } from './partStation'
import { materials } from './catalogue'
import { availableIn, stock } from './stock'

/**
 * The same role at two stations: `here` mostly supplies, `there` mostly receives.
 */
const here = person(cast.stationManager)
const there = person(at(cast.stationManager, orgs.socialStation))
const page = { pageNum: 1, pageSize: 999 }
const waitsFor = async (who: typeof here, condition: string) => (await todosOf(who, condition)).length

/** A supplier prepares so many parts of an order, oil filters unless another part is named. */
const deliver = (
  busiOrderId: number,
  origianlQuantity: number,
  who = here,
  { id: materialId, materialNo } = materials.get(1)!,
) =>
  who(shipping.saveDeliverList, {
    deliverType: 0,
    operateType: 'ADD',
    busiOrderId,
    itemReqList: [{ materialId, materialNo, origianlQuantity }],
  })
/**
 * The same part and serial give the same code, so repeating a serial means scanning the same piece
 * again.
 */
const scan = (who: typeof here, busiDeliverId: number, serial: number, part = materials.get(1)!) =>
  who(Addantifake, { busiDeliverId, code: traceCode(part, serial), sn: '', deviceId: '' })

test('parts are scanned out and in once each, and the stock follows', async () => {
  const query = { statusList: ['140'], subBusiTypeList: [], orderNo: '', outInFlag: '1', ...page }
  const [{ id: orderId }] = (await here(shipping.materialShopOrderList, query)).list
  await refused(deliver(orderId, 0), /不能全部为0/)
  for (const quantity of [-1, 0.5]) await refused(deliver(orderId, quantity), /应为大于0的整数/)
  await refused(deliver(orderId, 3), /不能超过待拣配数量/)
  await refused(deliver(orderId, 2, there), /只有供应商/)
  const [out, taken] = [availableIn(111, 1), availableIn(131, 1)]
  // Fixes the time of the delivery, by which the purchaser's to-do is dated below.
  setClock('2030-03-01 08:00')
  const deliveryId = await deliver(orderId, 2)
  // Stock is already taken out of what is available when the delivery is prepared, before any
  // scan.
  expect(availableIn(111, 1)).toBe(out - 2)
  const status = async () => (await here(shipping.materialShopOrderDetail, { orderId })).statusName

  await refused(scan(person(cast.engineer), deliveryId, 1), /配件管理人员/)
  await scan(here, deliveryId, 1)
  expect(await status()).toBe('部分发货')
  const { orderNo } = shopOrders.get(orderId)!
  const isNewSince = async (submitTime: string) =>
    expect(await todosOf(there, orderNo)).toMatchObject([{ submitTime }])
  await isNewSince('2030-03-01 08:00')
  const { deliveries } = shopOrders.get(orderId)!
  // A later delivery from which nothing has been scanned must not change the date of the to-do. It
  // is removed again so that the rest of the test sees one delivery.
  const prepared = { ...deliveries[0], id: newId(), time: '2030-03-02 08:00:00' }
  shopOrders.update(orderId, { deliveries: [...deliveries, prepared] })
  await isNewSince('2030-03-01 08:00')
  shopOrders.update(orderId, { deliveries })
  await refused(scan(here, deliveryId, 1), /重复/)
  // One piece sent and one received would match in number, so this refusal rests on the codes:
  // serial 2 has not left yet.
  await refused(scan(there, deliveryId, 2), /尚未出库/)
  await scan(here, deliveryId, 2)
  expect(await status()).toBe('已发货')
  await refused(scan(here, deliveryId, 3), /不能超过发货数量/)
  for (const serial of [1, 2]) await scan(there, deliveryId, serial)
  const { list } = await here(searchantiFakeQuery, { workOrderId: orderId, ...page })
  // The later scan is expected first.
  const codes = [2, 1].map(serial => traceCode(materials.get(1)!, serial))
  expect(list.map(one => one.sourceCode)).toEqual(codes)
  await refused(here(Deleteantifake, { ids: [list[0].id] }), /已入库/)
  // The supplier's available stock is the same as right after preparing: each scan lowered the
  // stock and the reservation by one piece. The purchaser's rose by the two received.
  expect([await status(), availableIn(111, 1), availableIn(131, 1)]).toEqual(['已完成', out - 2, taken + 2])
})

test('what was sent by its trace code can be received by its S/N, once', async () => {
  const { id: busiOrderId } = shopOrders.all(one => one.supplierId === 11 && !one.deliveries.length).at(-1)!
  const part = materials.all(one => one.id % 16 === 3)[0]
  const { id: materialId, materialNo } = part
  // Cut down to a single piece, so that one scan out and one scan in complete the order.
  shopOrders.update(busiOrderId, { lines: [{ materialId, quantity: 1 }] })
  const busiDeliverId = await deliver(busiOrderId, 1, here, part)
  const receive = (sn: string) =>
    there(addMaterNo, {
      datas: [{ productCode: String(materialId), productNo: materialNo, productName: '' }],
      query: { busiDeliverId, sn, code: '', deviceId: '' },
    })
  await refused(receive('SN20260003'), /尚未出库/)
  await scan(here, busiDeliverId, 1, part)
  await receive('SN20260003')
  // With different kinds of code just the numbers can be compared: this would make two received
  // against one sent.
  await refused(receive('SN20260019'), /尚未出库/)
})

// An order without deliveries waits for its supplier. The demo order with part 7 has sent all
// three pieces and received none, so it waits for the purchaser.
test.each([
  ['to send', (order: ShopOrder) => !order.deliveries.length, [1, 0]],
  ['to take in', (order: ShopOrder) => order.lines.some(one => one.materialId === 7), [0, 1]],
])('parts %s wait for the station whose turn it is', async (_, matches, expected) => {
  const { orderNo } = shopOrders.find(one => one.supplierId === orgs.dealer.id && matches(one))!
  expect([await waitsFor(here, orderNo), await waitsFor(there, orderNo)]).toEqual(expected)
})

test('a part that has come back can be sent again', async () => {
  // Creates an order for one piece, sends it out under serial 7 and hands back the receiving scan,
  // so that a test can choose when the piece arrives.
  async function send(from: typeof here, to: typeof here, supplierId: number, purchaserId: number) {
    const order = {
      orderNo: 'PJ1',
      createTime: nowText(),
      subBusiTypeName: '',
      supplierId,
      purchaserId,
      deliveries: [],
    }
    const { id } = shopOrders.insert({ ...order, lines: [{ materialId: 1, quantity: 1 }] })
    const deliveryId = await deliver(id, 1, from)
    await scan(from, deliveryId, 7)
    return () => scan(to, deliveryId, 7)
  }
  const [ours, theirs] = [orgs.dealer.id, orgs.socialStation.id]
  const receive = await send(here, there, ours, theirs)
  // A second order does not help: the same piece is still away from this station.
  await refused(send(here, there, ours, theirs), /重复/)
  await receive()
  const takeBack = await send(there, here, theirs, ours)
  await takeBack()
  // Passes because the station's last scan of the piece was now one of taking it in. A refusal
  // would reject and fail the test.
  await send(here, there, ours, theirs)
})

test('what a delivery promises is free neither for another one nor for a sale', async () => {
  const [first, second] = shopOrders.all(one => one.supplierId === 11 && !one.deliveries.length).slice(-2)
  for (const { id } of [first, second]) shopOrders.update(id, { lines: [{ materialId: 1, quantity: 2 }] })
  // With 3 in stock, the first delivery of 2 leaves 1 free, too little for the second order's 2.
  stock.update(stock.only({ storeId: 111, materialId: 1 }).id, { quantity: 3 })
  const deliveryId = await deliver(first.id, 2)
  await refused(deliver(second.id, 2), /库存不足/)
  for (const serial of [1, 2]) await scan(here, deliveryId, serial)
  // After both scans the stock is 1 and nothing is reserved any more. Had the reservation stayed,
  // the two pieces would be subtracted twice.
  expect(availableIn(111, 1)).toBe(1)
})

test('an intention order takes only the actions that it offers, from its own station', async () => {
  const [{ id }] = (await here(wishes.getIntentionList, { status: 5, orderNo: '', ...page })).list
  const intentionOrderId = id
  await refused(here(wishes.cancelIntenionOrder, { id }), /状态已变化/)
  // To another station the order appears not to exist.
  await refused(there(wishes.intentionDelivery, { intentionOrderId, deliveryMethod: 1 }), /不存在/)
  await refused(
    here(wishes.intentionToServicePerson, { intentionOrderId, account: cast.socialEngineer.memberId }),
    /本站/,
  )
  await here(wishes.intentionDelivery, { intentionOrderId, deliveryMethod: 1 })
  await here(wishes.intentionConfirmReceipt, { intentionOrderId })
  // After shipping and receipt the offered buttons are what the order still allows.
  expect((await here(wishes.getIntentionDetail, { id })).buttonList).toEqual(['APPLY_INVOICE', 'CONTACT_HIM'])
  expect((await here(wishes.getIntentionList, { status: 0, orderNo: '', ...page })).total).toBe(1)
})

test('a wish that went straight to an engineer waits for him also once it is to be shipped', async () => {
  const { id, orderNo } = intentions.only({ orgId: orgs.dealer.id, status: wishes.intentionStatuses.toShip })
  // With the parts manager removed, the engineer is the one left to whom the to-do can belong.
  intentions.update(id, { partsManagerId: undefined, servicePersonId: cast.engineer.memberId })
  expect(await waitsFor(person(cast.engineer), orderNo)).toBe(1)
})

test("a customer's new wish waits for the station's head until he has given it to somebody", async () => {
  const { id, orderNo } = intentions.find(one => one.orgId === orgs.dealer.id && !one.partsManagerId)!
  const people = [here, person(cast.engineer), there]
  const waiting = () => Promise.all(people.map(who => waitsFor(who, orderNo)))
  // The numbers follow `people`: the head of the station, its engineer, the head of the other
  // station.
  expect(await waiting()).toEqual([1, 0, 0])
  setClock('2030-03-01 08:00')
  await here(wishes.intentionToServicePerson, { intentionOrderId: id, account: cast.engineer.memberId })
  expect(await waiting()).toEqual([0, 1, 0])
  // The engineer's to-do is dated by the handing over, not by the time of the wish.
  expect(await todosOf(people[1], orderNo)).toMatchObject([{ submitTime: '2030-03-01 08:00' }])
})

test('a station has one default address', async () => {
  const [, second] = await here(wishes.intentionReceiverAddressList)
  await refused(there(wishes.intentionAddOrUpdateAddress, second), /不存在/)
  await here(wishes.intentionAddOrUpdateAddress, { ...second, isDefault: 1 })
  const all = await here(wishes.intentionReceiverAddressList)
  // Making the second address the default must clear the mark on the former one.
  expect(all.filter(one => one.isDefault).map(one => one.id)).toEqual([second.id])
})

test('the stock search takes several codes, filters and sorts', async () => {
  const search = async (query: Partial<StockQuery>) =>
    (await here(getPartsInventoryList, { materialNo: '', ...page, ...query })).list
  // A part can have several rows, so ids are made unique. A `Set` keeps the order of first
  // appearance, which lets the sorting be checked.
  const ids = async (query: Partial<StockQuery>) => [
    ...new Set((await search(query)).map(row => row.materialId)),
  ]
  const materialNo = 'KV100200,KV100207,KV100228'
  expect(await ids({ materialNo, nameOrderBy: 'sellPrice', wayOrderBy: 'desc' })).toEqual([5, 2, 1])
  expect(await ids({ materialNo, matchTruckModelCode: 2 + 4 })).toEqual([2, 5])
  expect(await ids({ materialNo, technicalFlag: 0 })).toEqual([1, 2])
  const [{ materialName }] = await search({ materialNo: 'KV100200' })
  // The field for codes also finds a part by its name, even when the name is typed without its
  // spaces.
  expect(await ids({ materialNo: materialName.replaceAll(' ', '') })).toEqual([1])
  const [nearest] = await search({ nameOrderBy: 'distance', userLongitude: 121.8, userLatitude: 29.9 })
  expect(nearest.franchiseeName).toBe(orgs.socialStation.name)
})
